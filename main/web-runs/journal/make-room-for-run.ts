import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { MAX_RUN_EVENTS } from './event-delivery.ts';
import {
  countPendingEvents,
  MAX_OUTBOXES,
  MAX_PENDING_EVENTS,
  type RecoveryBinding,
  type WebRunOutbox,
} from './web-run-journal-file.ts';

/**
 * Leaves room for the events of one more run. What an earlier login or agent has left can never be delivered, so the
 * oldest of that goes first; what can still be delivered stays, and then no run may start.
 */
export function makeRoomForRun(
  outboxes: readonly WebRunOutbox[],
  present: RecoveryBinding | null,
): WebRunOutbox[] {
  const kept = [...outboxes];
  while (!hasRoom(kept)) {
    const lost = kept.findIndex(({ binding }) => isLost(binding, present));
    if (lost === -1) throw new LocalWebBoundaryError('EVENT_DELIVERY_FAILED');
    kept.splice(lost, 1);
  }
  return kept;
}

const hasRoom = (outboxes: readonly WebRunOutbox[]) =>
  outboxes.length < MAX_OUTBOXES && countPendingEvents(outboxes) + MAX_RUN_EVENTS <= MAX_PENDING_EVENTS;

function isLost(binding: RecoveryBinding | null, present: RecoveryBinding | null): boolean {
  if (!binding) return true;
  if (!present) return false;
  return binding.sessionBinding !== present.sessionBinding || binding.agentId !== present.agentId;
}
