import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { withinReach } from './within-reach.ts';

/** Notes with each element how many are meant by the same identifier, as only a unique one can be acted on. */
export function countMatches(elements: readonly UiElement[], platform: MobilePlatform): void {
  const resourceIds = Map.groupBy(elements, ({ resourceId }) => resourceId);
  const accessibilityIds = Map.groupBy(elements, ({ accessibilityId }) => accessibilityId);
  for (const [resourceId, sharing] of resourceIds) {
    for (const element of sharing) element.resourceIdMatches = resourceId ? sharing.length : 0;
  }
  for (const [accessibilityId, sharing] of accessibilityIds) {
    const meant = platform === 'ios' ? withinReach(sharing, ({ clickable }) => clickable) : sharing;
    for (const element of sharing) element.accessibilityIdMatches = accessibilityId ? meant.length : 0;
  }
  for (const element of elements) {
    element.isAmbiguous = element.resourceIdMatches > 1 || element.accessibilityIdMatches > 1;
  }
}
