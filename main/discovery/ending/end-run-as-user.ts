import { randomUUID } from 'node:crypto';
import { isFinalStatus } from '../../../shared/contracts/discovery/discovery-codes.ts';
import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { ensure } from '../run/ensure.ts';
import { outlastFault } from '../run/outlast-fault.ts';
import { fenceOfRun, isBehind } from '../run/run-position.ts';
import { sendPastBusy } from '../run/send-past-busy.ts';
import { finalizing, type SessionOutcome } from '../run/session-records.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import { cancelRun, type WantedStop } from './cancel-run.ts';
import { userCalls } from './ending-calls.ts';
import { settleSession } from './settle-session.ts';

/** A run whose session has left the device while the service gave no answer. */
export type OpenEnd = {
  /** Where the session has left the run. */
  fence: RunFence;
  /** What the user wanted; without it the results are kept. */
  stop?: WantedStop | undefined;
};

/** Ends such a run as soon as the service answers, which needs neither its lease nor its agent. */
export async function endRunAsUser(
  control: DiscoveryRunControl,
  { fence, stop }: OpenEnd,
  signal: AbortSignal,
): Promise<SessionOutcome> {
  const { scope } = control;
  const calls = userCalls(control);
  const run = stop
    ? (await cancelRun(control, scope, stop, signal)).run
    : await stopWhereLeft(control, fence, signal);
  let end = { status: run.status, fence: fenceOfRun(run) };
  if (!isFinalStatus(end.status)) {
    const settled = await settleSession({ calls, scope, fence: end.fence, control }, null, signal);
    if (settled.status === 'FINALIZING') return finalizing(settled.run);
    end = settled;
  }
  await sendPastBusy(signal, () => calls.cleanup(end.fence, signal));
  ensure(isFinalStatus(end.status), 'ACTION_UNKNOWN');
  return { outcome: end.status, cleanupConfirmed: true, errorCode: run.errorCode };
}

async function stopWhereLeft(
  control: DiscoveryRunControl,
  fence: RunFence,
  signal: AbortSignal,
): Promise<DiscoveryRunSummary> {
  const { scope } = control;
  const read = () => sendPastBusy(signal, () => control.readRun(scope, signal));
  const run = await outlastFault(signal, read);
  const isExploring = ['PREPARING', 'EXPLORING', 'WAITING_USER'].includes(run.status);
  if (!isExploring) return run;
  // Only a write whose answer was lost can have moved it; anything else is the work of somebody who has taken it up.
  const isLeft = !isBehind(fenceOfRun(run), fence) && run.version <= fence.expectedRunVersion + 1;
  ensure(isLeft, 'LEASE_RENEWAL_FAILED');
  const intent = { idempotencyKey: randomUUID(), preserveResults: true };
  return (await cancelRun(control, scope, { intent }, signal)).run;
}
