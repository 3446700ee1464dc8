import type { ScreenCapture, UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import type { DiscoveryCandidate } from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import {
  hasRiskyLabel,
  isSafeCandidateLabel,
} from '../../../shared/contracts/discovery/exploring/risky-label.ts';
import type { SelectorStrategy } from '../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { isBackdrop } from './is-backdrop.ts';
import { isCovered, type TapTaker } from './is-covered.ts';
import { nameByContent } from './name-by-content.ts';
import { isMereContent, nameCells } from './name-cells.ts';

const longestText = 1000;
/** Elements that only their place tells apart are offered as samples if they also say the same. */
const mostAlike = 2;

export type ExploredApp = { platform: MobilePlatform; appPackage: string };

export const hasOwnId = ({ resourceId }: UiElement, { appPackage }: ExploredApp) =>
  resourceId?.startsWith(`${appPackage}:id/`) === true;

/** Whether the element can be found again by a name that no other has. */
export const isUniqueTarget = (element: UiElement, app: ExploredApp) =>
  (hasOwnId(element, app) && element.resourceIdMatches === 1) || element.accessibilityIdMatches === 1;

const isPositionalTarget = (element: UiElement, app: ExploredApp) =>
  app.platform === 'android' && !isUniqueTarget(element, app) && element.clickable && element.xpath !== '';

type Selector = { strategy: SelectorStrategy; value: string };

/** How the element is looked up on the device for an action; nothing when that could find another one. */
export function selectorFor(
  element: UiElement,
  type: 'TAP' | 'SCROLL',
  app: ExploredApp,
): Selector | undefined {
  const { resourceId, accessibilityId, xpath } = element;
  if (resourceId && hasOwnId(element, app) && element.resourceIdMatches === 1) {
    return { strategy: 'resourceId', value: resourceId };
  }
  if (accessibilityId && element.accessibilityIdMatches === 1) {
    return { strategy: 'accessibilityId', value: accessibilityId };
  }
  const isByPlace = type === 'TAP' ? isPositionalTarget(element, app) : element.scrollable;
  // An iPhone's driver adds the root to the source alone: a search begins below it.
  const place = app.platform === 'ios' ? xpath.replace('/*[1]', '') : xpath;
  return isByPlace && place ? { strategy: 'xpath', value: place } : undefined;
}

/** What the AI may choose on a screen: elements that can be found again, lie on it wholly and carry no risk. */
export function listCandidates(capture: ScreenCapture, app: ExploredApp): DiscoveryCandidate[] {
  const alike = new Map<string, number>();
  const candidates: DiscoveryCandidate[] = [];
  const named = nameCells(capture.elements).map((element, index) =>
    element.clickable ? nameByContent(capture, element, index) : element,
  );
  const takers = capture.elements.flatMap((given, index): TapTaker | [] => {
    const element = named[index];
    if (!element || !(given.clickable || given.editable) || isMereContent(given)) return [];
    const text = textOf(element, app);
    const isHarmless = element.clickable && text !== '' && !hasRiskyLabel(text);
    return { element, index, isHarmless: isHarmless || isBackdrop(capture, given, index) };
  });
  for (const [index, given] of named.entries()) {
    const element =
      given.clickable && isCovered(given, index, takers) ? { ...given, clickable: false } : given;
    if (!isOffered(element, capture, app)) continue;
    const candidate: DiscoveryCandidate = {
      elementRef: element.id,
      role: element.className,
      text: textOf(element, app).slice(0, longestText),
      visible: true,
      enabled: true,
      allowedActions: actionsOf(element, app),
    };
    if (candidate.allowedActions.length === 0 || !isSafeCandidateLabel(candidate)) continue;
    if (isPositionalTarget(element, app)) {
      const kind = JSON.stringify([element.className, element.resourceId ?? null, candidate.text]);
      const count = alike.get(kind) ?? 0;
      alike.set(kind, count + 1);
      if (count >= mostAlike) continue;
    }
    candidates.push(candidate);
  }
  return candidates;
}

const typedInto = /EditText|TextField|SearchField|AutoCompleteTextView/i;

function isOffered(element: UiElement, capture: ScreenCapture, app: ExploredApp): boolean {
  const isReachable =
    isUniqueTarget(element, app) ||
    isPositionalTarget(element, app) ||
    (element.scrollable && element.xpath !== '');
  return (
    isInWindow(element.bounds, capture) &&
    isReachable &&
    element.enabled &&
    (element.clickable || element.scrollable) &&
    !element.editable &&
    !typedInto.test(element.className) &&
    !hasRiskyLabel(labelsOf(element, app).join(' '))
  );
}

const isInWindow = ({ x, y, width, height }: UiElement['bounds'], window: ScreenCapture) =>
  x >= window.originX &&
  y >= window.originY &&
  x + width <= window.originX + window.width &&
  y + height <= window.originY + window.height;

/** The app's own name at the head of an id says nothing about the element, whatever words it holds. */
function ownIdOf(element: UiElement, app: ExploredApp): string {
  const { resourceId = '' } = element;
  return hasOwnId(element, app) ? resourceId.slice(`${app.appPackage}:id/`.length) : resourceId;
}

const labelsOf = (element: UiElement, app: ExploredApp) =>
  [element.text, element.accessibilityId, ownIdOf(element, app)].filter(Boolean);

function textOf(element: UiElement, app: ExploredApp): string {
  if (element.text || element.accessibilityId || !element.scrollable) {
    return element.text || element.accessibilityId || '';
  }
  return ownIdOf(element, app) || 'Scroll content';
}

function actionsOf(element: UiElement, app: ExploredApp): DiscoveryCandidate['allowedActions'] {
  const isTappable = element.clickable && (app.platform !== 'ios' || element.accessibilityIdMatches === 1);
  return [...(isTappable ? (['TAP'] as const) : []), ...(element.scrollable ? (['SCROLL'] as const) : [])];
}
