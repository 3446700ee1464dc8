import { setTimeout } from 'node:timers/promises';
import { joinSignals, timeLimit } from '../../../core/cancellation/cancellation.ts';
import { AppiumCommandError } from '../../webdriver/appium-command-error.ts';

const pollMs = 100;
/** The rest of a step's time is left to tell what was seen last. */
const checkedShare = 0.9;

/**
 * Checks again until an expectation is met, as an app may wait for its server. It is unmet if it still is when the step's
 * time is nearly up.
 */
export async function untilMet<Outcome extends { verdict: string }>(
  { signal, limitMs }: { signal: AbortSignal; limitMs: number },
  check: (signal: AbortSignal) => Promise<Outcome>,
): Promise<Outcome> {
  const limited = joinSignals(signal, timeLimit(limitMs * checkedShare));
  let unmet: Outcome | undefined;
  while (!limited.aborted) {
    try {
      const outcome = await check(limited);
      if (outcome.verdict === 'PASSED') return outcome;
      unmet = outcome;
      await setTimeout(pollMs, undefined, { signal: limited });
    } catch (error) {
      const hasMoved = error instanceof AppiumCommandError && error.isElementGone;
      if (!hasMoved && !limited.aborted) throw error;
    }
  }
  signal.throwIfAborted();
  // A device that told nothing in all this time says nothing about the app.
  if (!unmet) throw limited.reason;
  return unmet;
}
