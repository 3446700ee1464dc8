/*
 * Puts the journal and the state of the running process together into what one user may see.
 * Outboxes of other accounts are left out, and his own are split into those that can still be
 * delivered and those bound to another session. Status and error code are told to everybody, while
 * project, run and counts depend on ownership. If reading or validating fails, a fixed state that
 * asks for recovery is returned.
 */
import { WebRunState } from '../../../shared/contracts/web-runs/web-run-state.ts';
import { isSameAccount, type LocalIdentity } from '../../core/session/local-identity.ts';
import type { WebRunJournal } from '../journal/web-run-journal.ts';
import { countPendingEvents, type WebRunOutbox } from '../journal/web-run-journal-file.ts';

export type ObservedRun = LocalIdentity & {
  projectId: string;
  runId: string | null;
  refusedOrigin?: string | undefined;
};

type Present = {
  isRunning: boolean;
  status: WebRunState['status'];
  errorCode: string | null;
  /** The run of the latest start; it is told of after its end, too. */
  observedRun: ObservedRun | null;
};

/** What a user may know of this computer's run: its project and number only when it is his own. */
export function describeState(
  journal: WebRunJournal,
  { isRunning, status, errorCode, observedRun }: Present,
  identity?: LocalIdentity,
  sessionBinding?: string | null,
): WebRunState {
  // Without an identity nobody owns anything: the lists are empty and no run is named.
  const isOwn = (owner: LocalIdentity) => identity !== undefined && isSameAccount(owner, identity);
  try {
    const { active, outboxes } = journal.read();
    // Without a session binding nothing counts as lost. With one, an outbox that has no binding of
    // its own is lost too.
    const isLost = ({ binding }: WebRunOutbox) =>
      Boolean(sessionBinding) && binding?.sessionBinding !== sessionBinding;
    const lost = outboxes.filter((outbox) => isOwn(outbox) && isLost(outbox));
    const undelivered = outboxes.filter((outbox) => isOwn(outbox) && !isLost(outbox));
    // No further attempt could help those that are lost.
    const isHopeless = errorCode === 'EVENT_DELIVERY_FAILED' && lost.length > 0 && undelivered.length === 0;
    // Only one candidate is looked at, so another user's active run yields null even if the
    // observed run is the user's own.
    const run = [active ?? observedRun].find((candidate) => candidate && isOwn(candidate));
    const refusedOrigin = observedRun && isOwn(observedRun) && observedRun.refusedOrigin;
    // An active run that is not running overrides the given status. With one lost outbox, none
    // undelivered, no active run and `EVENT_DELIVERY_FAILED`, the error code becomes null, the
    // pending count is 0 and `lostRunIds` names the run.
    return WebRunState.parse({
      status: active && !isRunning ? 'RECOVERY_REQUIRED' : status,
      projectId: run?.projectId ?? null,
      runId: run?.runId ?? null,
      errorCode: isHopeless && !active ? null : errorCode,
      cleanupConfirmed: !active && !isRunning,
      pendingEventCount: countPendingEvents(active && isOwn(active) ? [active, ...undelivered] : undelivered),
      undeliveredRunCount: undelivered.length,
      ...(refusedOrigin && { refusedOrigin }),
      ...(lost.length > 0 && { lostRunIds: lost.map(({ runId }) => runId) }),
    });
  } catch {
    // An unreadable journal may hold an active run, so cleanup is not reported as confirmed.
    return {
      status: 'RECOVERY_REQUIRED',
      projectId: null,
      runId: null,
      errorCode: 'SECURE_STORAGE_UNAVAILABLE',
      cleanupConfirmed: false,
    };
  }
}
