import { z } from 'zod';
import { DateTime, OffsetDateTime } from '../date-time.ts';
import { ScopeId, Sha256Hex, Uuid } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { WebEnvironment } from './web-environment.ts';
import { WebErrorCode, WebRunEvent, WebRunStatus, WebStepStatus, WebVerdict } from './web-run-event.ts';

export const WebReviewStatus = z.enum(['PENDING', 'APPROVED', 'REJECTED']);
export type WebReviewStatus = z.infer<typeof WebReviewStatus>;

const terminalStatuses: readonly WebRunStatus[] = ['COMPLETED', 'ERROR', 'TIMED_OUT', 'CANCELLED'];
export const isTerminalWebRun = (status: WebRunStatus) => terminalStatuses.includes(status);

/** A web test run as the service keeps it. */
export const WebRun = z
  .strictObject({
    schemaVersion: z.literal(1),
    id: ScopeId,
    projectId: ScopeId,
    scriptId: ScopeId,
    status: WebRunStatus,
    verdict: WebVerdict,
    version: z.int().min(1),
    inputHash: Sha256Hex,
    resultCommentId: ScopeId.nullable(),
    reviewStatus: WebReviewStatus,
    reviewVersion: z.int().min(0),
    createdAt: OffsetDateTime,
    completedAt: OffsetDateTime.nullable(),
  })
  .check(
    rule(
      ({ status, verdict, completedAt }) =>
        isTerminalWebRun(status) ? completedAt !== null : completedAt === null && verdict === 'NOT_EVALUATED',
      'Lifecycle and outcome are inconsistent',
    ),
  );
export type WebRun = z.infer<typeof WebRun>;

export const WebRunStepRecord = z.strictObject({
  id: ScopeId,
  runId: ScopeId,
  scriptStepId: ScopeId,
  /** The step of the test case. */
  sourceStepId: ScopeId,
  sequence: z.int().min(1),
  status: WebStepStatus,
  verdict: WebVerdict,
  errorCode: WebErrorCode.nullable(),
});
export type WebRunStepRecord = z.infer<typeof WebRunStepRecord>;

export const WebRunEventRecord = z.strictObject({
  projectId: ScopeId,
  runId: ScopeId,
  event: WebRunEvent,
  occurredAt: OffsetDateTime,
  /** Present on events that were delivered only after an interruption. */
  recovered: z.literal(true).optional(),
});
export type WebRunEventRecord = z.infer<typeof WebRunEventRecord>;

/** One page of a run's steps and events. */
export const WebRunView = z.strictObject({
  run: WebRun,
  scriptVersion: z.int().min(1),
  deadlineAt: DateTime.nullable(),
  errorCode: WebErrorCode.nullable(),
  cleanupConfirmed: z.boolean(),
  steps: z.array(WebRunStepRecord).max(40),
  events: z.array(WebRunEventRecord).max(100),
  nextSequence: z.int().min(0),
  lastSequence: z.int().min(0),
  hasMore: z.boolean(),
});
export type WebRunView = z.infer<typeof WebRunView>;

export const WebRunList = z.strictObject({
  runs: z.array(WebRun).max(50),
  nextBeforeId: ScopeId.nullable(),
  hasMore: z.boolean(),
});
export type WebRunList = z.infer<typeof WebRunList>;

/** What the viewer of a run may know and do. */
export const WebRunContext = z.strictObject({
  runId: ScopeId,
  canCancel: z.boolean(),
  recordId: ScopeId.nullable(),
  testCaseId: ScopeId,
  environment: WebEnvironment,
  scriptVersion: z.int().min(1),
});
export type WebRunContext = z.infer<typeof WebRunContext>;

export const WebRunCancelRequest = z.strictObject({ expectedVersion: z.int().min(1), idempotencyKey: Uuid });
export type WebRunCancelRequest = z.infer<typeof WebRunCancelRequest>;
