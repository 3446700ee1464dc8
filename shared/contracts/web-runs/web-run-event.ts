import { z } from 'zod';
import { ScopeId } from '../primitives.ts';

export const WebRunStatus = z.enum([
  'QUEUED',
  'PREPARING',
  'RUNNING',
  'CANCEL_REQUESTED',
  'COMPLETED',
  'ERROR',
  'TIMED_OUT',
  'CANCELLED',
]);
export type WebRunStatus = z.infer<typeof WebRunStatus>;

export const WebStepStatus = z.enum(['PENDING', 'RUNNING', 'COMPLETED', 'ERROR', 'CANCELLED']);
export type WebStepStatus = z.infer<typeof WebStepStatus>;

export const WebVerdict = z.enum(['PASSED', 'FAILED', 'BLOCKED', 'NOT_EVALUATED']);
export type WebVerdict = z.infer<typeof WebVerdict>;

export const WebErrorCode = z.string().regex(/^[A-Z_]{1,80}$/);

export const EvidenceFailureCode = z.enum([
  'EVIDENCE_CAPTURE_BLOCKED',
  'EVIDENCE_CAPTURE_FAILED',
  'EVIDENCE_UPLOAD_FAILED',
]);
export type EvidenceFailureCode = z.infer<typeof EvidenceFailureCode>;

export const EvidenceState = z.discriminatedUnion('status', [
  z.strictObject({ status: z.literal('DELIVERED') }),
  z.strictObject({ status: z.literal('STORED'), artifactId: ScopeId }),
  z.strictObject({ status: z.literal('FAILED'), errorCode: EvidenceFailureCode }),
]);
export type EvidenceState = z.infer<typeof EvidenceState>;

const eventFields = { schemaVersion: z.literal(1), sequence: z.int().min(1) };

/** What the desktop reports of a web test run. `stepId` is the service's id of the step. */
export const WebRunEvent = z.discriminatedUnion('type', [
  z.strictObject({
    ...eventFields,
    type: z.literal('RUN_STATE'),
    stepId: z.null(),
    payload: z.strictObject({
      status: WebRunStatus,
      verdict: WebVerdict.optional(),
      errorCode: WebErrorCode.optional(),
    }),
  }),
  z.strictObject({
    ...eventFields,
    type: z.literal('STEP_STATE'),
    stepId: ScopeId,
    payload: z.strictObject({
      status: WebStepStatus,
      verdict: WebVerdict.optional(),
      errorCode: WebErrorCode.optional(),
      durationMs: z.int().min(0).optional(),
    }),
  }),
  z.strictObject({
    ...eventFields,
    type: z.literal('EVIDENCE_STATE'),
    stepId: ScopeId,
    payload: EvidenceState,
  }),
  z.strictObject({
    ...eventFields,
    type: z.literal('CLEANUP'),
    stepId: z.null(),
    payload: z.strictObject({ cleanupConfirmed: z.boolean(), errorCode: WebErrorCode.optional() }),
  }),
]);
export type WebRunEvent = z.infer<typeof WebRunEvent>;
