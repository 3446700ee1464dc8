import { isDeepStrictEqual } from 'node:util';
import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import type { DeviceAction } from './action-guard.ts';
import { isInside } from './name-by-content.ts';

/**
 * Whether an action that was decided on a screen may still be done on it now that something there has changed, as
 * banners do by themselves.
 */
export function fitsChangedScreen(
  action: DeviceAction,
  before: readonly UiElement[],
  now: readonly UiElement[],
): boolean {
  // Going back and waiting touch nothing on the screen, which only has to be of the same kind.
  if (!('elementRef' in action)) return isDeepStrictEqual(kindsOf(before), kindsOf(now));
  const target = before.find(({ id }) => id === action.elementRef);
  if (!target) return false;
  const isTapped = action.type === 'TAP';
  return isDeepStrictEqual(around(target, before, isTapped), around(target, now, isTapped));
}

/** What a touch depends on: the element, what it stands in, and what lies over it; for a tap also all that it holds. */
function around(target: UiElement, elements: readonly UiElement[], isTapped: boolean) {
  return elements
    .filter((element) => (isInside(element, target) ? isTapped : overlaps(element.bounds, target.bounds)))
    .map((element) => {
      const { className, resourceId, bounds, xpath } = element;
      const isFrame = isInside(target, element) || (!isTapped && xpath === target.xpath);
      // An iPhone calls what holds a banner by the banner's words.
      if (isFrame) return { className, resourceId, bounds, xpath };
      const { id, resourceIdMatches, accessibilityIdMatches, isAmbiguous, ...itself } = element;
      return itself;
    });
}

function overlaps(one: UiElement['bounds'], other: UiElement['bounds']): boolean {
  return (
    one.x < other.x + other.width &&
    other.x < one.x + one.width &&
    one.y < other.y + other.height &&
    other.y < one.y + one.height
  );
}

const kindsOf = (elements: readonly UiElement[]) =>
  new Set(elements.map(({ className, resourceId }) => JSON.stringify([className, resourceId ?? null])));
