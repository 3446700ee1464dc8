/*
 * Defines the question how many results still wait on this computer, and its answers. The query
 * names an account and, if `selection` isn't null, one run of it. `status` tells the replies
 * apart; all but `session_changed` repeat the scope, so that a reply can be matched to its
 * account. Rules across fields keep the counts and the optional run consistent.
 */
import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { HttpOrigin } from '../http-origin.ts';
import { ScopeId } from '../primitives.ts';
import { rule } from '../record-rule.ts';

/** Whose results are meant. */
export const OutboxScope = z.strictObject({ userId: ScopeId, serverUrl: HttpOrigin });
export type OutboxScope = z.infer<typeof OutboxScope>;

export const OutboxSelection = z.strictObject({ projectId: ScopeId, runId: ScopeId });
export type OutboxSelection = z.infer<typeof OutboxSelection>;

/** Asks how many results still wait on this computer, for the account and for one run. */
export const OutboxStatusQuery = z.strictObject({
  ...OutboxScope.shape,
  selection: OutboxSelection.nullable(),
});
export type OutboxStatusQuery = z.infer<typeof OutboxStatusQuery>;

/**
 * As no count is negative, the sums checked below bound each part as well: 2 retrying and 1
 * quarantined fit into 3 pending events, while 2 and 2 are refused.
 */
const Count = z.int().min(0);

/** Results that the service does not have yet. Retrying and quarantined ones are pending too. */
export const OutboxCounts = z
  .strictObject({
    pendingEvents: Count,
    pendingArtifacts: Count,
    retryingEvents: Count,
    retryingArtifacts: Count,
    quarantinedEvents: Count,
    quarantinedArtifacts: Count,
    oldestPendingAt: DateTime.nullable(),
  })
  .check(
    rule(
      (counts) =>
        counts.retryingEvents + counts.quarantinedEvents <= counts.pendingEvents &&
        counts.retryingArtifacts + counts.quarantinedArtifacts <= counts.pendingArtifacts,
    ),
  );
export type OutboxCounts = z.infer<typeof OutboxCounts>;

/**
 * Builds a new object on each call, so changing one result doesn't affect another.
 */
export const emptyOutboxCounts = (): OutboxCounts => ({
  pendingEvents: 0,
  pendingArtifacts: 0,
  retryingEvents: 0,
  retryingArtifacts: 0,
  quarantinedEvents: 0,
  quarantinedArtifacts: 0,
  oldestPendingAt: null,
});

/** Why the user has to look at results that wait. */
export const OutboxReviewReason = z.enum([
  'LOCAL_DATA_REVIEW_REQUIRED',
  'SESSION_CLEANUP_REQUIRED',
  'ARTIFACT_REVIEW_REQUIRED',
  'AGENT_REVOKED',
]);
export type OutboxReviewReason = z.infer<typeof OutboxReviewReason>;

/**
 * In a `ready` reply, `run` is null exactly when `selection` is null. A selected run without
 * results therefore needs zero counts, not null.
 */
export const OutboxStatusReply = z.discriminatedUnion('status', [
  z.strictObject({ status: z.literal('session_changed') }),
  z.strictObject({ status: z.literal('unavailable'), scope: OutboxScope }),
  z
    .strictObject({
      status: z.literal('ready'),
      scope: OutboxScope,
      selection: OutboxSelection.nullable(),
      account: OutboxCounts,
      run: OutboxCounts.nullable(),
      reasons: z.array(OutboxReviewReason).max(4),
      checkedAt: DateTime,
    })
    .check(rule(({ selection, run }) => (selection === null) === (run === null))),
]);
export type OutboxStatusReply = z.infer<typeof OutboxStatusReply>;
