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
    const [only] = meant.length === 1 ? meant : [];
    for (const element of sharing) {
      // Words in a row don't lead to the tab of their name. A title leads to its button, though, and a cell to its text.
      const isElsewhere = only && !isWithin(element, only) && !isWithin(only, element);
      const { length } = isElsewhere ? sharing : meant;
      element.accessibilityIdMatches = accessibilityId ? length : 0;
    }
  }
  for (const element of elements) {
    element.isAmbiguous = element.resourceIdMatches > 1 || element.accessibilityIdMatches > 1;
  }
}

const isWithin = (inner: UiElement, outer: UiElement) => `${inner.xpath}/`.startsWith(`${outer.xpath}/`);
