import { randomUUID } from 'node:crypto';
import type {
  DiscoveryErrorCode,
  DiscoveryOutcome,
} from '../../../shared/contracts/discovery/discovery-codes.ts';
import { type DiscoveryRunRef, isSameRun } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import { agreesWithRun, type RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { ensure } from '../run/ensure.ts';
import { currentFence, fenceOfRun, isSameFence } from '../run/run-position.ts';
import { sendPastBusy } from '../run/send-past-busy.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import type { EndingCalls } from './ending-calls.ts';
import { answersSettle } from './settle-run.ts';

type Settled =
  /** The service goes on with the run: its results are made now. */
  { status: 'FINALIZING'; run: DiscoveryRunSummary } | { status: DiscoveryOutcome; fence: RunFence };

type SettlementOptions = {
  calls: Pick<EndingCalls, 'settle'>;
  scope: DiscoveryRunRef;
  fence: RunFence;
  control: Pick<DiscoveryRunControl, 'readRun'>;
};

/** Tells the service how a session has ended that left nothing on the device, and learns what becomes of the run. */
export async function settleSession(
  { calls, scope, fence, control }: SettlementOptions,
  errorCode: DiscoveryErrorCode | null,
  signal: AbortSignal,
): Promise<Settled> {
  const command = {
    commandRef: randomUUID(),
    ...fence,
    sessionCleanupConfirmed: true,
    errorCode,
  } as const;
  const receipt = await sendPastBusy(signal, () => calls.settle(command, signal));
  ensure(answersSettle(receipt, command), 'PROTOCOL_UNSUPPORTED');
  ensure(agreesWithRun({ ...receipt, replayed: false }), 'VERSION_CONFLICT');
  const { status } = receipt;
  const settledFence = currentFence(receipt);
  if (status !== 'FINALIZING') return { status, fence: settledFence };
  const run = await sendPastBusy(signal, () => control.readRun(scope, signal));
  const isSettled =
    run.isOwner &&
    isSameRun(run, scope) &&
    isSameFence(fenceOfRun(run), settledFence) &&
    run.status === 'FINALIZING' &&
    run.lastEventSequence >= receipt.eventSequence;
  ensure(isSettled, 'VERSION_CONFLICT');
  return { status, run };
}
