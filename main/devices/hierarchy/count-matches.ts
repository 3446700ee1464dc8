import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';

/** Notes with each element how many others bear the same identifier, as only a unique one can be acted on. */
export function countMatches(elements: readonly UiElement[]): void {
  const resourceIds = new Map<string, number>();
  const accessibilityIds = new Map<string, number>();
  for (const { resourceId, accessibilityId } of elements) {
    if (resourceId) resourceIds.set(resourceId, (resourceIds.get(resourceId) ?? 0) + 1);
    if (accessibilityId)
      accessibilityIds.set(accessibilityId, (accessibilityIds.get(accessibilityId) ?? 0) + 1);
  }
  for (const element of elements) {
    element.resourceIdMatches = resourceIds.get(element.resourceId ?? '') ?? 0;
    element.accessibilityIdMatches = accessibilityIds.get(element.accessibilityId ?? '') ?? 0;
    element.isAmbiguous = element.resourceIdMatches > 1 || element.accessibilityIdMatches > 1;
  }
}
