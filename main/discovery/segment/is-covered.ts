import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import { holdsMiddle, isInside } from './name-by-content.ts';

/** Something on the screen that takes a tap. */
export type TapTaker = {
  element: UiElement;
  /** Its place in the source. */
  index: number;
  /** Whether its words tell that nothing bad comes of a tap. */
  isHarmless: boolean;
};

/**
 * Whether a tap on an element might go to another one. Android tells of what lies below a bar as if it could be seen, and
 * what lies above may come first in the source; so only what is harmless is taken for lying below because of that.
 */
export const isCovered = (element: UiElement, index: number, takers: readonly TapTaker[]): boolean =>
  takers.some(
    (taker) =>
      taker.index !== index &&
      (taker.index > index || !taker.isHarmless) &&
      holdsMiddle(taker.element.bounds, element.bounds) &&
      !isInside(taker.element, element) &&
      !isInside(element, taker.element),
  );
