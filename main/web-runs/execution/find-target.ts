import type { Locator } from 'playwright-core';
import type { WebAction, WebLocator } from '../../../shared/contracts/web-runs/web-script.ts';
import { isSingle } from '../actions/is-single.ts';
import { late } from '../actions/until.ts';
import { inFront } from '../page/in-front.ts';
import { afterPress } from '../page/last-press.ts';
import type { RunPage } from './run-page.ts';

/** Within this time, most presses have opened or closed a dialog, and most pages have their scripts. */
const longestAftermathMs = 3000;

/**
 * Finds what a step is about on the page as it is now. Fails while the press before may still put something else of that
 * name in its place.
 */
export async function findTarget(
  action: WebAction['action'],
  wanted: WebLocator,
  { registry, requests, start }: RunPage,
  actionTimeoutMs: number,
): Promise<Locator> {
  const isTyped = ['fill', 'selectOption', 'assertText'].includes(action);
  const resolve = (includeHidden?: true) =>
    registry.resolve(registry.observe(wanted), { isTyped, includeHidden });
  const all = await resolve();
  // A dialog that wasn't saved may say what the page should.
  const isJudged = action === 'assertText';
  const found = isJudged ? all : await inFront(all);
  if (action === 'assertVisible' || action === 'waitFor') return found;
  if (!(await isSingle(found))) {
    if (isJudged) return found;
    // It may come at any moment, and has to be looked at then.
    throw late();
  }

  const longestMs = Math.min(longestAftermathMs, actionTimeoutMs / 2);
  if (!isJudged && start.isGoingOn(longestMs)) throw late();
  const isFilled = action === 'fill';
  const effect = await afterPress(found, { isAsking: requests.areAwaited, longestMs, isJudged, isFilled });
  if (effect === 'EMPTYING' || (effect === 'OPENING' && action === 'click')) throw late();
  // The page behind may be meant as well, for a while even if the dialog hides it from screen readers.
  if (effect === 'CLOSING') await isSingle(await resolve(true));
  if (effect === 'UNCHANGED') await isSingle(all);
  return found;
}
