import { quoteForXpath } from './quote-for-xpath.ts';
import type { UiElement } from './screen-capture.ts';

/** How a test finds an element again. */
export type IdSelector = { strategy: 'resourceId' | 'accessibilityId'; value: string };
export type ElementSelector = IdSelector | { strategy: 'xpath'; value: string };

/** A longer text is no name, but terms of use. */
const longestText = 500;

/**
 * What tells an element from all others of its screen: an id of its own, or else the words on it. Undefined when nothing
 * does, as its place would name another element after the next change of the app.
 */
export function selectorOf(element: UiElement, elements: readonly UiElement[]): ElementSelector | undefined {
  const [ownId] = idSelectorsOf(element);
  if (ownId || element.editable) return ownId;
  if (element.text) return textSelectorOf(element, elements);
  return wordsAround(element, elements)
    .map((inner) => idSelectorsOf(inner)[0] ?? textSelectorOf(inner, elements))
    .find((selector) => selector);
}

/** The ids that no other element of the screen has. */
export function idSelectorsOf(element: UiElement): IdSelector[] {
  const { resourceId, resourceIdMatches, accessibilityId, accessibilityIdMatches } = element;
  const selectors: IdSelector[] = [];
  if (resourceId && resourceIdMatches === 1) selectors.push({ strategy: 'resourceId', value: resourceId });
  if (accessibilityId && accessibilityIdMatches === 1)
    selectors.push({ strategy: 'accessibilityId', value: accessibilityId });
  return selectors;
}

/** Only for Android: on iOS a text without an id of its own is its element's name, too. */
function textSelectorOf(
  { text, className }: UiElement,
  elements: readonly UiElement[],
): ElementSelector | undefined {
  if (!text || text.length > longestText || className.startsWith('XCUI')) return undefined;
  const isOnlyOne = elements.filter((other) => other.text === text).length === 1;
  return isOnlyOne ? { strategy: 'xpath', value: `//*[@text=${quoteForXpath(text)}]` } : undefined;
}

/**
 * What stands in the control that an element without words belongs to. Rows and buttons of newer apps hold their words
 * inside, beside elements without any that lie above them.
 */
function wordsAround(element: UiElement, elements: readonly UiElement[]): UiElement[] {
  const controls = elements.filter(({ clickable }) => clickable);
  const controlOf = ({ xpath }: UiElement) =>
    controls.findLast((control) => `${xpath}/`.startsWith(`${control.xpath}/`));
  const control = controlOf(element);
  return control
    ? elements.filter((inner) => inner !== element && !inner.editable && controlOf(inner) === control)
    : [];
}
