import { setTimeout } from 'node:timers/promises';
import { AppiumCommandError } from '../../webdriver/appium-command-error.ts';

const pollMs = 100;

/**
 * Checks again until an expectation is met, as an app may wait for its server, or the step's time is up. What is amiss is
 * noted each time.
 */
export async function untilMet<Outcome extends { verdict: string }>(
  { signal, note }: { signal: AbortSignal; note: (unmet: Outcome | undefined) => void },
  check: () => Promise<Outcome | undefined>,
): Promise<Outcome> {
  for (;;) {
    try {
      const outcome = await check();
      if (outcome?.verdict === 'PASSED') return outcome;
      note(outcome);
    } catch (error) {
      // The screen has moved.
      if (!(error instanceof AppiumCommandError && error.isElementGone)) throw error;
    }
    await setTimeout(pollMs, undefined, { signal });
  }
}
