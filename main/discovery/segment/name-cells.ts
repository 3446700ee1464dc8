import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import { hasRiskyLabel } from '../../../shared/contracts/discovery/exploring/risky-label.ts';
import { isInside } from './name-by-content.ts';

/** Whether an element of an iPhone takes no taps itself, but leaves them to what it stands in. */
export const isMereContent = ({ className }: UiElement) =>
  /^XCUIElementType(?:StaticText|Image)$/.test(className);

const isCell = ({ className }: UiElement) => className === 'XCUIElementTypeCell';

/**
 * A cell of an iPhone takes the taps on all texts in it, although each of them can be reached by itself. So one stands for
 * the whole cell, with all its words, and none does if they are risky.
 */
export function nameCells(elements: readonly UiElement[]): UiElement[] {
  const named = new Map<UiElement, UiElement>();
  for (const [index, cell] of elements.entries()) {
    if (!isCell(cell) || cell.clickable) continue;
    const texts = textsOf(cell, elements.slice(index + 1));
    const text = [...new Set(texts.map((inner) => inner.text))].filter(Boolean).join(' ');
    const isRisky = hasRiskyLabel(`${cell.text ?? ''} ${text}`);
    const spokesman = texts.find(({ accessibilityIdMatches }) => accessibilityIdMatches === 1 && !isRisky);
    for (const inner of texts) named.set(inner, { ...inner, clickable: false });
    if (spokesman) named.set(spokesman, { ...spokesman, className: cell.className, text });
  }
  return elements.map((element) => named.get(element) ?? element);
}

/** Without those of cells inside, such as a shelf has. */
function textsOf(cell: UiElement, following: readonly UiElement[]): UiElement[] {
  const texts: UiElement[] = [];
  let other: UiElement | undefined;
  for (const inner of following) {
    if (!isInside(inner, cell)) break;
    if (other && isInside(inner, other)) continue;
    if (isCell(inner)) other = inner;
    else if (inner.clickable && isMereContent(inner)) texts.push(inner);
  }
  return texts;
}
