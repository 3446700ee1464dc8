import { timeLimit } from '../../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../../core/cancellation/race-abort.ts';
import type { WebDriverClient } from '../../webdriver/webdriver-client.ts';
import { messageOf } from './classify-step-error.ts';

/** Succeeds once it is proven that no session is left on the device. */
export type ProveSessionGone = (signal: AbortSignal) => Promise<unknown>;

const defaultLimitMs = 5000;
const proofLimitMs = 30_000;

/** Ends the session, even after a stop. Returns a message if the device may not be free. */
export async function endSession(
  driver: WebDriverClient,
  {
    cleanupTimeoutMs = defaultLimitMs,
    proveSessionGone,
  }: { cleanupTimeoutMs?: number; proveSessionGone?: ProveSessionGone },
): Promise<string | undefined> {
  try {
    const signal = timeLimit(cleanupTimeoutMs);
    await raceAbort(signal, () => driver.endSession({ signal }));
    return undefined;
  } catch (error) {
    const failure = messageOf(error);
    if (!proveSessionGone) return failure;
    const signal = timeLimit(proofLimitMs);
    return raceAbort(signal, () => proveSessionGone(signal)).then(
      () => undefined,
      () => failure,
    );
  }
}
