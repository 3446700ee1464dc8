import type { DatabaseSync } from 'node:sqlite';
import { z } from 'zod';
import { ScopeId } from '../../../../shared/contracts/primitives.ts';
import { hasSoundEnd } from '../has-sound-end.ts';
import type { OutboxFileActivity } from './outbox-activity.ts';
import { type OutboxTotals, oldestOf } from './outbox-totals.ts';

const mostEvents = 5000;

/** Longer records are not read, and a row without a readable record makes the file unavailable. */
const pendingEvents = `
  SELECT event.id, event.attempt_id AS attemptId, event.sequence, run_id AS runId, project_id AS runProjectId,
    fencing_token AS runToken, completed = 1 AND cleanup_confirmed = 1 AS isDeviceFree,
    CASE WHEN length(record) <= 262144 THEN record END AS record
  FROM outbox_events AS event LEFT JOIN outbox_executions AS attempt ON attempt.attempt_id = event.attempt_id
  WHERE sent_at IS NULL ORDER BY event.attempt_id, event.sequence LIMIT ${mostEvents + 1}`;

const Row = z.object({
  id: z.string(),
  attemptId: ScopeId,
  sequence: z.number(),
  runId: z.string().nullable(),
  runProjectId: z.string().nullable(),
  runToken: z.number().nullable(),
  isDeviceFree: z.number().nullable(),
});
/** May be anything, as it is compared with the row later. A missing value equals nothing there. */
const Unchecked = z.unknown().optional();
const Content = z.object({
  id: Unchecked,
  sequence: Unchecked,
  userId: Unchecked,
  projectId: ScopeId,
  fencingToken: Unchecked,
  event: z.object({ attemptId: Unchecked, sequence: Unchecked }).catch({}),
  createdAt: Unchecked,
  isFinal: Unchecked,
  finalVerdict: Unchecked,
});
type PendingEvent = z.infer<typeof Row> & { content: z.infer<typeof Content> };

/** Counts the events that the server does not have yet. */
export function countPendingEvents(
  database: DatabaseSync,
  userId: string,
  { activeAttempts, eventTransfers, refusedAttempts }: OutboxFileActivity,
  totals: OutboxTotals,
): void {
  for (const [attemptId, events] of readPendingEvents(database, userId)) {
    const [{ runId, runProjectId, isDeviceFree }] = events;
    const isSound = isConsistent(events) && !refusedAttempts.has(attemptId);
    if (!isSound || !ScopeId.safeParse(runId).success) totals.reasons.add('LOCAL_DATA_REVIEW_REQUIRED');
    else if (!activeAttempts.has(attemptId) && !isDeviceFree) totals.reasons.add('SESSION_CLEANUP_REQUIRED');
    totals.add(
      { projectId: runProjectId, runId },
      {
        pendingEvents: events.length,
        quarantinedEvents: isSound ? 0 : events.length,
        retryingEvents: isSound ? Math.min(events.length, eventTransfers.get(attemptId) ?? 0) : 0,
        oldestPendingAt: oldestOf(events.map(({ content }) => content.createdAt)),
      },
    );
  }
}

type AttemptEvents = [PendingEvent, ...PendingEvent[]];

/** By attempt, each in the order of its events. Of each record only what is needed stays in memory. */
function readPendingEvents(database: DatabaseSync, userId: string): Map<string, AttemptEvents> {
  const attempts = new Map<string, AttemptEvents>();
  let count = 0;
  for (const { record, ...row } of database.prepare(pendingEvents).iterate()) {
    count += 1;
    const content = Content.parse(JSON.parse(String(record)));
    if (count > mostEvents || content.userId !== userId) throw new Error('LOCAL_OUTBOX_UNAVAILABLE');
    const event = { ...Row.parse(row), content };
    const events = attempts.get(event.attemptId);
    if (events) events.push(event);
    else attempts.set(event.attemptId, [event]);
  }
  return attempts;
}

/** Whether the worker would send these events: every place that names their attempt, run and order says the same. */
function isConsistent(events: AttemptEvents): boolean {
  const [{ content: first }] = events;
  const token = first.fencingToken;
  const areInPlace = events.every(
    ({ content, ...row }) =>
      content.id === row.id &&
      content.sequence === row.sequence &&
      content.event.attemptId === row.attemptId &&
      content.event.sequence === row.sequence &&
      content.projectId === first.projectId &&
      content.projectId === row.runProjectId &&
      content.fencingToken === token &&
      content.fencingToken === row.runToken &&
      (content.isFinal === undefined || typeof content.isFinal === 'boolean'),
  );
  const isToken = Number.isSafeInteger(token) && Number(token) >= 1;
  return areInPlace && isToken && hasSoundEnd(events.map(({ content }) => content));
}
