/*
 * Asks a browser server to close within five seconds, then checks the recorded process and kills
 * it if closing failed or left something behind.
 */
import type { BrowserServer } from 'playwright-core';
import { timeLimit } from '../../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../../core/cancellation/race-abort.ts';
import type { OwnedProcessIdentity } from '../owned-process-identity.ts';
import { isOwnedProcessGone, killOwnedProcess } from '../process-ownership.ts';
import { assertConfirmed } from '../processes/cleanup-unconfirmed.ts';

/** Ends a browser in its own way or by force, and fails unless nothing of it is left. */
export async function closeServer(
  server: BrowserServer,
  browser: OwnedProcessIdentity | null,
): Promise<void> {
  const child = server.process();
  const hasExited = () => child.exitCode !== null || child.signalCode !== null;
  const isOrderly = await raceAbort(timeLimit(5000), () => server.close()).then(
    () => true,
    () => false,
  );
  // Checked only after the close attempt, so a browser without a recorded identity is still asked
  // to close before the call fails.
  assertConfirmed(browser !== null);
  const isGone = isOrderly && (await isOwnedProcessGone(browser));
  if (!isGone) await killOwnedProcess(browser);
  assertConfirmed(hasExited());
}
