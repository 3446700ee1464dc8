import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import type { DiscoveryCandidate } from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import { type ExploredApp, isUniqueTarget } from './screen-candidates.ts';
import { hashOf } from './screen-hashes.ts';

/**
 * By what the offered elements are recognised on later screens. In many apps they have no names, and stand in the same
 * places on all screens: then their words tell them apart.
 */
export function keysOfTargets(
  candidates: readonly DiscoveryCandidate[],
  elements: readonly UiElement[],
  app: ExploredApp,
): Record<string, string> {
  const sayingSame = Map.groupBy(candidates, ({ text }) => text);
  const wordsOf = (element: UiElement, text: string) => {
    if (isUniqueTarget(element, app)) return [];
    const isOnlyOne = !element.scrollable && sayingSame.get(text)?.length === 1;
    return isOnlyOne ? [text] : [text, placeOf(element.id, elements)];
  };
  const known = new Map(elements.map((element) => [element.id, element]));
  return Object.fromEntries(
    candidates.flatMap(({ elementRef, text }) => {
      const element = known.get(elementRef);
      if (!element) return [];
      const { className, resourceId = null, accessibilityId = null } = element;
      return [[elementRef, hashOf([className, resourceId, accessibilityId, ...wordsOf(element, text)])]];
    }),
  );
}

/** As many of a screen's first words as its title and the buttons beside it have. */
const titleWords = 3;

/** Names the place in the app where the element stands, whatever that shows at the moment. */
export function placeOf(elementRef: string | null, elements: readonly UiElement[]): string {
  const { xpath = '' } = elements.find(({ id }) => id === elementRef) ?? {};
  const title: string[] = [];
  for (const other of elements) {
    const words = other.text || other.accessibilityId;
    const isAround = `${xpath}/`.startsWith(`${other.xpath}/`);
    if (!words || isAround || other.xpath.startsWith(`${xpath}/`)) continue;
    if (title.push(words) === titleWords) break;
  }
  return JSON.stringify([xpath, title]);
}
