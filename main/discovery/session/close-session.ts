import type { CancelReply } from '../../../shared/contracts/discovery/discovery-cancellation.ts';
import type {
  DiscoveryErrorCode,
  DiscoveryOutcome,
} from '../../../shared/contracts/discovery/discovery-codes.ts';
import type { DiscoveryRunRef } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { codeOf } from '../../core/diagnostics/request-log.ts';
import { isUnanswered } from '../../core/http/send-again.ts';
import type { OpenEnd } from '../ending/end-run-as-user.ts';
import type { EndingCalls } from '../ending/ending-calls.ts';
import { settleGivenUp } from '../ending/settle-given-up.ts';
import { settleSession } from '../ending/settle-session.ts';
import type { StopSummary } from '../ending/stop-coordinator.ts';
import { ensure } from '../run/ensure.ts';
import { fenceOfRun, isBehind } from '../run/run-position.ts';
import { sendPastBusy } from '../run/send-past-busy.ts';
import { finalizing, type SessionOutcome } from '../run/session-records.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import type { RunLeaseKeeper } from './run-lease-keeper.ts';

const stepLimitMs = 5000;

/** How a session has ended as far as this computer can tell. */
export type LocalEnd = {
  outcome: 'COMPLETED' | 'FAILED' | 'CANCELLED';
  errorCode: DiscoveryErrorCode | null;
};

type EndedSession = {
  calls: Pick<EndingCalls, 'settle' | 'cleanup'>;
  scope: DiscoveryRunRef;
  /** Outlasts the run's signal. */
  control: Pick<DiscoveryRunControl, 'readRun'>;
  lease: Pick<RunLeaseKeeper, 'everGranted' | 'failureCode'>;
  runSignal: AbortSignal;
  /** Whether the session on the device is known to have ended. */
  isGone: boolean;
};

/**
 * As `SessionOutcome`, or that the run still has to be ended in its user's name: as soon as the service answers again, or
 * at once where exploring was cut short at its limit.
 */
export type ClosedSession = SessionOutcome | ({ outcome: 'UNANSWERED' | 'CUT_SHORT' } & OpenEnd);

/**
 * Settles the run of an ended session with the service and reports that the device is free. Whatever can't be
 * confirmed is said to be so, and the run is kept for recovery. Its own time limits count, not the run's signal: a run
 * that was given up is settled too.
 */
export async function closeSession(
  { calls, scope, control, lease, runSignal, isGone }: EndedSession,
  local: LocalEnd,
  stop: StopSummary,
  known: RunFence,
): Promise<ClosedSession> {
  // A run that was never lent to this session may be in other hands, unless the user has just cancelled it.
  const isClean = isGone && (lease.everGranted || stop.receipt !== null || stop.open !== undefined);
  if (stop.requested) {
    if (!isClean || runSignal.aborted) return unconfirmed('LEASE_LOST');
    if (stop.open) return { outcome: 'UNANSWERED', fence: known, stop: stop.open };
    if (!stop.receipt) return unconfirmed(stop.errorCode ?? 'ACTION_UNKNOWN');
  }
  if (!isClean) return unconfirmed(lease.failureCode ?? 'LEASE_LOST');
  // The service also refuses a lease that has run out while the computer was asleep.
  const isLeaseOver = lease.failureCode === 'LEASE_RENEWAL_FAILED' || lease.failureCode === 'LEASE_LOST';
  const isCutOff = isLeaseOver && !runSignal.aborted;
  if (isCutOff && !stop.requested) return { outcome: 'UNANSWERED', fence: known };

  const cancelled: LocalEnd = { outcome: 'CANCELLED', errorCode: null };
  const run = local.outcome !== 'COMPLETED' && !stop.requested ? await readRun(scope, control) : undefined;
  const isCancelled = run?.status === 'CANCEL_REQUESTED' || run?.status === 'CANCELLED';
  const end = stop.requested || isCancelled ? cancelled : local;
  // The agent can only fail a run in the midst of exploring. A stop in its user's name keeps what it has seen.
  const isKept = run?.counts.screens !== 0 && !runSignal.aborted;
  if (isKept && end.errorCode === 'INTERNAL_ERROR') return { outcome: 'UNANSWERED', fence: known };
  if (isKept && end.errorCode === 'QUOTA_EXCEEDED') return { outcome: 'CUT_SHORT', fence: known };
  const found = run && fenceOfRun(run);
  const fence = found && !isBehind(found, known) ? found : known;
  const reason = end.outcome === 'FAILED' ? (end.errorCode ?? 'INTERNAL_ERROR') : null;
  try {
    const settle = (at: RunFence) =>
      settleSession({ calls, scope, fence: at, control }, reason, timeLimit(stepLimitMs));
    const settled = await (runSignal.aborted ? settleGivenUp(fence, settle) : settle(fence));
    if (settled.status === 'FINALIZING') {
      const mayGoOn = !runSignal.aborted && (!stop.requested || keepsResults(stop.receipt));
      ensure(mayGoOn && !isBehind(fenceOfRun(settled.run), fence), 'VERSION_CONFLICT');
      return finalizing(settled.run);
    }
    const limit = timeLimit(stepLimitMs);
    await sendPastBusy(limit, () => calls.cleanup(settled.fence, limit));
    return { ...finalEnd(end, settled.status), cleanupConfirmed: true };
  } catch (error) {
    // What failed can only be told by the agent, which the device's next user may need.
    const mayWait = isUnanswered(error) && !runSignal.aborted && end.outcome !== 'FAILED';
    return mayWait ? { outcome: 'UNANSWERED', fence } : unconfirmed(lease.failureCode ?? codeOf(error));
  }
}

/**
 * Reads where a run really stands that was given up. A write whose answer was lost may have moved it, or somebody may
 * have cancelled it elsewhere, which is no failure.
 */
async function readRun(
  scope: DiscoveryRunRef,
  control: EndedSession['control'],
): Promise<DiscoveryRunSummary | undefined> {
  const limit = timeLimit(stepLimitMs);
  return sendPastBusy(limit, () => control.readRun(scope, limit)).catch(() => undefined);
}

const unconfirmed = (errorCode: DiscoveryErrorCode): SessionOutcome => ({
  outcome: 'FAILED',
  cleanupConfirmed: false,
  errorCode,
});

/** For a run that was explored to its end, the service's word counts, as it may have ended the run. */
function finalEnd(end: LocalEnd, status: DiscoveryOutcome) {
  if (end.outcome !== 'COMPLETED') return end;
  return { outcome: status, errorCode: status === 'FAILED' ? ('INTERNAL_ERROR' as const) : null };
}

const keepsResults = (receipt: CancelReply | null) =>
  receipt?.currentCancellation?.preserveResults === true &&
  (receipt.run.status === 'CANCEL_REQUESTED' || receipt.run.status === 'FINALIZING');
