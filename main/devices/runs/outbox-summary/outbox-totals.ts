import {
  emptyOutboxCounts,
  type OutboxCounts,
  type OutboxReviewReason,
  type OutboxSelection,
} from '../../../../shared/contracts/mobile-runs/outbox-status.ts';

const counters = [
  'pendingEvents',
  'pendingArtifacts',
  'retryingEvents',
  'retryingArtifacts',
  'quarantinedEvents',
  'quarantinedArtifacts',
] as const;

/** What waits for the server, in all and of the one run that somebody looks at. */
export class OutboxTotals {
  readonly account = emptyOutboxCounts();
  readonly run: OutboxCounts | null;
  readonly reasons = new Set<OutboxReviewReason>();
  readonly #selection: OutboxSelection | null;

  constructor(selection: OutboxSelection | null) {
    this.#selection = selection;
    this.run = selection && emptyOutboxCounts();
  }

  /** Adds what belongs to one run. A run that is not known is never the selected one. */
  add({ projectId, runId }: { projectId: string | null; runId: string | null }, counts: Counts): void {
    addOutboxCounts(this.account, counts);
    const isSelected = this.#selection?.projectId === projectId && this.#selection.runId === runId;
    if (this.run && isSelected) addOutboxCounts(this.run, counts);
  }

  /** For results whose agent is revoked: nothing of them can be sent any more. */
  setAside(): void {
    const { pendingEvents, pendingArtifacts } = this.account;
    if (pendingEvents + pendingArtifacts > 0) this.reasons.add('AGENT_REVOKED');
    for (const counts of [this.account, this.run]) {
      if (!counts) continue;
      counts.retryingEvents = 0;
      counts.retryingArtifacts = 0;
      counts.quarantinedEvents = counts.pendingEvents;
      counts.quarantinedArtifacts = counts.pendingArtifacts;
    }
  }

  merge({ account, run, reasons }: OutboxTotals): void {
    addOutboxCounts(this.account, account);
    if (this.run && run) addOutboxCounts(this.run, run);
    for (const reason of reasons) this.reasons.add(reason);
  }
}

type Counts = Partial<OutboxCounts>;

function addOutboxCounts(total: OutboxCounts, counts: Counts): void {
  for (const counter of counters) total[counter] += counts[counter] ?? 0;
  const { oldestPendingAt } = counts;
  if (oldestPendingAt && !(total.oldestPendingAt && total.oldestPendingAt <= oldestPendingAt)) {
    total.oldestPendingAt = oldestPendingAt;
  }
}

/** The oldest of these times. An impossible time fails, as it shows that the file is damaged. */
export function oldestOf(times: readonly unknown[]): string {
  const isPossible = times.every(
    (time) => typeof time === 'number' && Number.isSafeInteger(time) && time >= 0,
  );
  if (!isPossible) throw new Error('LOCAL_OUTBOX_UNAVAILABLE');
  return new Date(Math.min(...(times as number[]))).toISOString();
}
