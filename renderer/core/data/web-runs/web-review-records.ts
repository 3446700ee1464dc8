import { z } from 'zod';
import { OffsetDateTime } from '../../../../shared/contracts/date-time.ts';
import { ScopeId, Sha256Hex } from '../../../../shared/contracts/primitives.ts';
import { WebReviewStatus, WebRun } from '../../../../shared/contracts/web-runs/web-run.ts';
import { StepResultStatus } from '../../../../shared/contracts/web-runs/web-run-snapshot.ts';
import { WEB_REVIEW_COMMENT_LIMIT, WebReviewDecisionStatus } from './web-review-requests.ts';
import { WebRunReport } from './web-run-report.ts';

const Count = z.int().min(0);

/** Why the service takes neither a decision nor its application now. */
export const WebReviewBlockingReason = z.enum([
  'RUN_PENDING',
  'CLEANUP_PENDING',
  'REPORT_PENDING',
  'READ_ONLY',
  'RECORD_REMOVED',
  'PLAN_COMPLETED',
  'SOURCE_CHANGED',
  'RESULT_CHANGED',
  'REVIEW_REQUIRED',
  'REJECTED',
  'ALREADY_APPLIED',
  'NO_EVALUATED_STEPS',
]);

const WebReviewActor = z.object({ id: ScopeId, name: z.string().nullable() }).nullable();

export const WebReviewDecision = z.object({
  id: ScopeId,
  version: Count,
  status: WebReviewDecisionStatus,
  reportHash: Sha256Hex,
  actor: WebReviewActor,
  comment: z.string().max(WEB_REVIEW_COMMENT_LIMIT).nullable(),
  createdAt: OffsetDateTime,
});
export type WebReviewDecision = z.infer<typeof WebReviewDecision>;

/** The results of a test record as a review sees them. */
export const WebRecordStatusSnapshot = z.object({
  status: z.enum(['SUCCESS', 'FAIL', 'PENDING']),
  statusVersion: Count,
  steps: z
    .array(
      z.object({
        id: ScopeId,
        testCaseStepId: ScopeId.nullable(),
        status: StepResultStatus,
        statusVersion: Count,
      }),
    )
    .max(500),
});
export type WebRecordStatusSnapshot = z.infer<typeof WebRecordStatusSnapshot>;

/** What a run proposes for one step of the test case; without a status there is nothing to apply. */
export const WebReviewProposal = z.object({
  sourceStepId: ScopeId,
  title: z.string().nullable(),
  expectedResultHTML: z.string().nullable(),
  status: z.enum(['PASSED', 'FAILED', 'BLOCKED']).nullable(),
});
export type WebReviewProposal = z.infer<typeof WebReviewProposal>;

export const WebResultApplication = z.object({
  id: ScopeId,
  runId: ScopeId,
  recordId: ScopeId,
  reviewId: ScopeId,
  reviewVersion: Count,
  actor: WebReviewActor,
  selectedStepIds: z.array(ScopeId).min(1).max(500),
  before: WebRecordStatusSnapshot,
  after: WebRecordStatusSnapshot,
  createdAt: OffsetDateTime,
});
export type WebResultApplication = z.infer<typeof WebResultApplication>;

/** A run's review with one page of its decisions, the newest first. */
export const WebRunReviewView = z.object({
  run: WebRun,
  report: WebRunReport.nullable(),
  reportHash: Sha256Hex.nullable(),
  reviewStatus: WebReviewStatus,
  reviewVersion: Count,
  canReview: z.boolean(),
  canApply: z.boolean(),
  blockingReason: WebReviewBlockingReason.nullable(),
  previewHash: Sha256Hex.nullable(),
  record: z.object({ id: ScopeId, snapshot: WebRecordStatusSnapshot }).nullable(),
  proposals: z.array(WebReviewProposal).max(500),
  decisions: z.array(WebReviewDecision).max(20),
  nextBeforeReviewVersion: z.int().min(1).nullable(),
  application: WebResultApplication.nullable(),
});
export type WebRunReviewView = z.infer<typeof WebRunReviewView>;

/** `replayed` tells that the service had done it before and acted only once. */
export const WebRunReviewReply = z.object({ decision: WebReviewDecision, replayed: z.boolean() });
export const WebRunApplyReply = z.object({ application: WebResultApplication, replayed: z.boolean() });
