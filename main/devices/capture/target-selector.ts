import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';

/** `xpath` is an element's place in the hierarchy, which names it only until the screen changes. */
export type TargetStrategy = 'resourceId' | 'accessibilityId' | 'xpath';

export type TargetSelector = { strategy: 'resourceId' | 'accessibilityId'; value: string };

const longestValue = 500;

/** How scenarios can name an element for good; most elements have no such name. */
export function lastingSelectorOf(element: UiElement, appIdentifier: string): TargetSelector | undefined {
  const { resourceId, accessibilityId } = element;
  let selector: TargetSelector | undefined;
  if (resourceId?.startsWith(`${appIdentifier}:id/`) && element.resourceIdMatches === 1) {
    selector = { strategy: 'resourceId', value: resourceId };
  } else if (accessibilityId && element.accessibilityIdMatches === 1) {
    selector = { strategy: 'accessibilityId', value: accessibilityId };
  }
  return selector && selector.value.length <= longestValue ? selector : undefined;
}

export function isUniqueOnScreen(element: UiElement, strategy: TargetStrategy): boolean {
  if (strategy === 'xpath') return true;
  return element[`${strategy}Matches`] === 1;
}
