/*
 * Shapes stored runs for clients, as a short form for lists and a full view with steps and a page
 * of events. Status, version and error code are read as of now, so a run whose computer fell
 * silent shows as over although its row has not changed.
 */
import type { WebRun, WebRunView } from '../../../../../shared/contracts/web-runs/web-run.ts';
import type { Clock } from '../../../core/clock.ts';
import type { Records } from '../../../records/records.ts';
import type { StoredWebRun, StoredWebStep } from '../../../records/web-automation.ts';
import { reviewState } from '../review/review-state.ts';
import { lastSequence } from './run-events.ts';
import { asOf } from './run-state.ts';

const mostSteps = 40;

export function shownRun(db: Records, clock: Clock, stored: StoredWebRun): WebRun {
  const { id, projectId, scriptId, status, verdict, version, inputHash, createdAt, completedAt } = asOf(
    clock,
    stored,
  );
  // Finds the memo that was left when the end was told; until then, or without a verdict, the id
  // is null.
  const [memo] = db.memos.where({ webRunId: id }).slice(0, 1);
  return {
    schemaVersion: 1,
    id,
    projectId,
    scriptId,
    status,
    verdict,
    version,
    inputHash,
    resultCommentId: memo?.id ?? null,
    ...reviewState(db, stored),
    createdAt,
    completedAt,
  };
}

/** The run with the next events after those that the caller knows. */
export function runView(
  db: Records,
  clock: Clock,
  stored: StoredWebRun,
  { afterSequence, limit }: { afterSequence: number; limit: number } = { afterSequence: 0, limit: 100 },
): WebRunView {
  const { id: runId, projectId, scriptVersion, deadlineAt, cleanupConfirmed } = stored;
  // Uses the sequence as an offset, which works because sequences have no gaps: skipping 40 events
  // continues with number 41.
  const events = db.webEvents.where({ runId }).slice(afterSequence, limit);
  // An empty page returns the caller's own position, so he can ask again from there. With 130
  // events and a limit of 100, the first page gives 100 and hasMore is true.
  const nextSequence = events.at(-1)?.sequence ?? afterSequence;
  const last = lastSequence(db, stored);
  return {
    run: shownRun(db, clock, stored),
    scriptVersion,
    deadlineAt,
    errorCode: asOf(clock, stored).errorCode,
    cleanupConfirmed,
    steps: db.webSteps.where({ runId }).slice(0, mostSteps).map(shownStep),
    events: events.map(({ event, createdAt: occurredAt, recovered }) => ({
      projectId,
      runId,
      event,
      occurredAt,
      ...(recovered && { recovered }),
    })),
    nextSequence,
    lastSequence: last,
    hasMore: nextSequence < last,
  };
}

/**
 * Leaves out the row's timestamps; everything else in the step goes to the client.
 */
function shownStep({ createdAt: _, updatedAt: __, ...step }: StoredWebStep) {
  return step;
}
