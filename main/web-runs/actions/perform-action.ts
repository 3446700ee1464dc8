import type { Locator, Page } from 'playwright-core';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebVerdict } from '../../../shared/contracts/web-runs/web-run-event.ts';
import type { WebAction } from '../../../shared/contracts/web-runs/web-script.ts';
import { isSameText } from '../../core/texts/same-text.ts';
import type { DestinationGuard } from '../network/destination-guard.ts';
import { ask } from '../page/own-world.ts';
import type { SecretRedactor } from '../page/secret-redactor.ts';
import { actOnSingle } from './act-on-single.ts';
import { chooseOption } from './choose-option.ts';
import { isSingle } from './is-single.ts';
import { press } from './press.ts';
import { leaveTypedField } from './press-past-field.ts';
import { shownText } from './shown-text.ts';
import { fillByKey, typeText } from './type-text.ts';
import { late, until } from './until.ts';

/** What a step acts on and with. */
export type ActionTools = {
  page: Page;
  guard: DestinationGuard;
  baseUrl: string;
  redactor: SecretRedactor;
  /** Called right before the site may notice. */
  start: () => void;
  /** Fires with the end of the run, or when the page has had the time that the script gives it, or this time. */
  patience: (ms?: number) => AbortSignal;
  actionTimeoutMs: number;
  /** Whether the page waits for something that the last action has set going. */
  isWaiting: () => boolean;
  /** Types one half of the stored login. */
  fillCredential: (field: 'username' | 'password', fill: (value: string) => Promise<void>) => Promise<void>;
};

/** Finds what a step is about on the page as it is now. */
export type Find = () => Promise<Locator>;

type TargetedAction = Extract<WebAction, { target: unknown }>;

/** Suggestions go with the focus of their field, so nobody leaves it before they have had time to come. */
const suggestionMs = 5000;

/** The middle of a run's window. */
const middle = [640, 400] as const;

export async function performAction(
  step: WebAction,
  find: Find | undefined,
  tools: ActionTools,
): Promise<WebVerdict> {
  const { page, guard, baseUrl, patience } = tools;
  switch (step.action) {
    case 'navigate': {
      const { url } = guard.destination(new URL(step.url, baseUrl).href);
      await open(page, url);
      return 'NOT_EVALUATED';
    }
    case 'scroll':
      // Many sites scroll only a part of the window, over which the mouse has to be.
      if (find) {
        const target = await find();
        await actOnSingle(target, () => target.hover(), patience());
      } else await page.mouse.move(...middle);
      await page.mouse.wheel(0, step.direction === 'UP' ? -step.pixels : step.pixels);
      return 'NOT_EVALUATED';
    case 'assertUrl': {
      const { href } = new URL(step.expected, baseUrl);
      return until(async () => passed(page.url() === href), patience());
    }
    case 'finish':
      return 'NOT_EVALUATED';
    default:
      if (!find) throw new LocalWebBoundaryError('TARGET_UNAVAILABLE');
      return performOnTarget(step, find, tools);
  }
}

async function open(page: Page, url: URL): Promise<void> {
  try {
    await page.goto(url.href, { waitUntil: 'domcontentloaded' });
  } catch (error) {
    // The driver reports a failure before its cause, such as a download. With one more reply the cause is here too.
    await page.context().cookies();
    throw error;
  }
}

async function performOnTarget(
  step: Exclude<TargetedAction, { action: 'scroll' }>,
  find: Find,
  tools: ActionTools,
): Promise<WebVerdict> {
  const { start, patience } = tools;
  switch (step.action) {
    case 'click':
      await press(await find(), start, patience());
      return 'NOT_EVALUATED';
    case 'fill':
      await fill(step, await find(), tools);
      return 'NOT_EVALUATED';
    case 'selectOption':
      await chooseOption(await find(), step.value, start, patience());
      return 'NOT_EVALUATED';
    case 'waitFor': {
      const look = async () => {
        if ((await isSingle(await find())) !== (step.state === 'visible')) throw late();
      };
      await watch(look, tools, step.timeoutMs);
      return 'NOT_EVALUATED';
    }
    case 'assertVisible':
      return watch(async () => passed(await isSingle(await find())), tools);
    case 'assertText':
      return watch(async () => {
        const target = await find();
        return passed((await isSingle(target)) && isSameText(await ask(target, shownText), step.expected));
      }, tools);
  }
}

/** Looks as people do: when what they wait for doesn't come, they leave the field that they have typed into. */
function watch<Result>(
  look: () => Promise<Result>,
  { page, patience, actionTimeoutMs, isWaiting }: ActionTools,
  longestMs = actionTimeoutMs,
): Promise<Result> {
  let leavesAt = performance.now() + Math.min(suggestionMs, longestMs / 2);
  return until(async () => {
    if (performance.now() > leavesAt && !isWaiting()) {
      leavesAt = Number.POSITIVE_INFINITY;
      await leaveTypedField(page);
    }
    return look();
  }, patience(longestMs));
}

async function fill(
  { value }: Extract<WebAction, { action: 'fill' }>,
  target: Locator,
  { redactor, start, patience, fillCredential }: ActionTools,
): Promise<void> {
  const type = async (text: string, put: (text: string) => Promise<void>) => {
    redactor.rememberTyped(text);
    start();
    await actOnSingle(target, () => put(text), patience());
  };
  if (value.kind === 'literal') await type(value.text, (text) => typeText(target, text));
  else await fillCredential(value.field, (secret) => type(secret, (text) => fillByKey(target, text)));
}

function passed(holds: boolean): 'PASSED' {
  if (!holds) throw new LocalWebBoundaryError('ASSERTION_MISMATCH');
  return 'PASSED';
}
