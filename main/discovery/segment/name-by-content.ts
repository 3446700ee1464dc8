import type { ScreenCapture, UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import { hasRiskyLabel } from '../../../shared/contracts/discovery/exploring/risky-label.ts';

/**
 * The element as the user sees it. Rows of lists, cards and many buttons have their words in elements inside. If another
 * thing to tap takes the middle, where a tap goes, the element itself can't be tapped, nor if the words are risky: its own
 * name may be one for testers, of which no user knows.
 */
export function nameByContent(capture: Screen, element: UiElement, index: number): UiElement {
  const { text, isTaken } = readContent(capture, element, index);
  if (isTaken || hasRiskyLabel(text)) return { ...element, clickable: false };
  // What scrolls is no single thing that its words could name.
  return element.text || element.accessibilityId || element.scrollable ? element : { ...element, text };
}

type Screen = Pick<ScreenCapture, 'elements'>;

/** The words in an element, without those of other things to tap in it, and whether one of these takes its middle. */
export function readContent({ elements }: Screen, element: UiElement, index: number) {
  const words = new Set<string>();
  let isTaken = false;
  let other: UiElement | undefined;
  for (let next = index + 1; ; next += 1) {
    const inner = elements[next];
    if (!inner || !isInside(inner, element)) break;
    if (other && isInside(inner, other)) continue;
    if (inner.clickable || inner.editable) {
      isTaken ||= holdsMiddle(inner.bounds, element.bounds);
      other = inner;
      continue;
    }
    for (const word of [inner.text, inner.accessibilityId]) if (word) words.add(word);
  }
  return { text: [...words].join(' '), isTaken };
}

export const isInside = (inner: UiElement, outer: UiElement) => inner.xpath.startsWith(`${outer.xpath}/`);

export function holdsMiddle(inner: UiElement['bounds'], outer: UiElement['bounds']): boolean {
  const x = outer.x + outer.width / 2;
  const y = outer.y + outer.height / 2;
  return x >= inner.x && x <= inner.x + inner.width && y >= inner.y && y <= inner.y + inner.height;
}
