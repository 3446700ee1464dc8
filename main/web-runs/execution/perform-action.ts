import type { Locator, Page } from 'playwright-core';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebVerdict } from '../../../shared/contracts/web-runs/web-run-event.ts';
import type { WebAction } from '../../../shared/contracts/web-runs/web-script.ts';
import { isSameText } from '../../core/texts/same-text.ts';
import type { DestinationGuard } from '../network/destination-guard.ts';
import type { SecretRedactor } from '../page/secret-redactor.ts';

/** What a step acts on and with. */
export type ActionTools = {
  page: Page;
  guard: DestinationGuard;
  baseUrl: string;
  redactor: SecretRedactor;
  /** Called right before the site may notice. */
  start: () => void;
  /** Types one half of the stored login. */
  fillCredential: (field: 'username' | 'password', fill: (value: string) => Promise<void>) => Promise<void>;
};

type TargetedAction = Extract<WebAction, { target: unknown }>;

export async function performAction(
  step: WebAction,
  target: Locator | undefined,
  tools: ActionTools,
): Promise<WebVerdict> {
  const { page, guard, baseUrl } = tools;
  switch (step.action) {
    case 'navigate': {
      const { url } = guard.destination(new URL(step.url, baseUrl).href);
      await open(page, url);
      return 'NOT_EVALUATED';
    }
    case 'scroll':
      await target?.hover();
      await page.mouse.wheel(0, step.direction === 'UP' ? -step.pixels : step.pixels);
      return 'NOT_EVALUATED';
    case 'assertUrl':
      return passed(page.url() === new URL(step.expected, baseUrl).href);
    case 'finish':
      return 'NOT_EVALUATED';
    default:
      if (!target) throw new LocalWebBoundaryError('TARGET_UNAVAILABLE');
      return performOnTarget(step, target, tools);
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
  target: Locator,
  tools: ActionTools,
): Promise<WebVerdict> {
  switch (step.action) {
    case 'click':
      tools.start();
      await target.click();
      return 'NOT_EVALUATED';
    case 'fill':
      await fill(step, target, tools);
      return 'NOT_EVALUATED';
    case 'selectOption':
      tools.start();
      await target.selectOption(step.value);
      return 'NOT_EVALUATED';
    case 'waitFor':
      await waitFor(step, target);
      return 'NOT_EVALUATED';
    case 'assertVisible':
      return passed((await isSingle(target)) && (await target.isVisible()));
    case 'assertText':
      return passed((await isSingle(target)) && isSameText(await target.innerText(), step.expected));
  }
}

async function waitFor(
  { state, timeoutMs: timeout }: Extract<WebAction, { action: 'waitFor' }>,
  target: Locator,
): Promise<void> {
  try {
    await target.waitFor({ state, timeout });
  } catch (error) {
    // If there are several elements, the driver fails at once, and `isSingle` tells that reason.
    await isSingle(target);
    throw error;
  }
}

async function fill(
  { value }: Extract<WebAction, { action: 'fill' }>,
  target: Locator,
  { redactor, start, fillCredential }: ActionTools,
): Promise<void> {
  const type = async (text: string) => {
    redactor.rememberTyped(text);
    start();
    await target.fill(text);
  };
  if (value.kind === 'literal') await type(value.text);
  else await fillCredential(value.field, type);
}

/** Whether the element is there. Fails if there are several, as nobody knows which is meant. */
export async function isSingle(target: Locator): Promise<boolean> {
  const count = await target.count();
  if (count > 1) throw new LocalWebBoundaryError('TARGET_AMBIGUOUS');
  return count === 1;
}

function passed(holds: boolean): 'PASSED' {
  if (!holds) throw new LocalWebBoundaryError('ASSERTION_MISMATCH');
  return 'PASSED';
}
