/*
 * Adds the screenshots queued in one outbox file to the totals that the caller passes in. The rows
 * are checked as a whole before the first is added, so one malformed row makes the call throw with
 * the totals untouched.
 */
import type { DatabaseSync } from 'node:sqlite';
import { z } from 'zod';
import { ScopeId } from '../../../../shared/contracts/primitives.ts';
import { type OutboxTotals, oldestOf } from './outbox-totals.ts';

const mostScreenshots = 5000;

const QueuedScreenshots = z
  .array(
    z.object({
      attemptId: ScopeId,
      runId: ScopeId,
      projectId: ScopeId,
      createdAt: z.unknown(),
      blocked: z.union([z.literal(0), z.literal(1)]),
      leaseUntil: z.number(),
      leaseToken: z.string().nullable(),
    }),
  )
  .max(mostScreenshots);

/** Counts the screenshots that wait for their upload; `now` tells which of them are being uploaded. */
export function countQueuedScreenshots(database: DatabaseSync, now: number, totals: OutboxTotals): void {
  // Asks for one row more than the limit: a table with 5001 rows then fails the parse instead of
  // being counted short.
  const rows = database.prepare(`
    SELECT attempt_id AS attemptId, run_id AS runId, project_id AS projectId, created_at AS createdAt, blocked,
      lease_until AS leaseUntil, lease_token AS leaseToken
    FROM outbox_artifacts LIMIT ${mostScreenshots + 1}`);
  for (const screenshot of QueuedScreenshots.parse(rows.all())) {
    const { blocked, leaseToken, leaseUntil, createdAt } = screenshot;
    if (blocked) totals.reasons.add('ARTIFACT_REVIEW_REQUIRED');
    // A lease counts as a retry only while it runs: with `leaseUntil` 5 and a present-day `now`,
    // the screenshot is pending but not retrying, even if its token is still there.
    totals.add(screenshot, {
      pendingArtifacts: 1,
      quarantinedArtifacts: blocked,
      retryingArtifacts: Number(!blocked && leaseToken !== null && leaseUntil > now),
      oldestPendingAt: oldestOf([createdAt]),
    });
  }
}
