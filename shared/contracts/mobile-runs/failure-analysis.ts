import { z } from 'zod';
import { knownCodes } from '../known-codes.ts';
import { boundedText, Sha256Hex, Uuid } from '../primitives.ts';

export const FailureClassification = z.enum([
  'TARGET_NOT_FOUND',
  'TARGET_AMBIGUOUS',
  'EXPECTATION_MISMATCH',
  'DEVICE',
  'PRECONDITION',
  'TIMEOUT',
  'APP_CRASH',
  'CANCELLED',
  'UNKNOWN',
  'INCONSISTENT_EVIDENCE',
  'INCOMPLETE_EVIDENCE',
]);
export type FailureClassification = z.infer<typeof FailureClassification>;

export const FailureAnalysisCheck = z.enum([
  'RECAPTURE_TARGET',
  'CHECK_APP_BUILD',
  'CHECK_ORIGINAL_EXPECTATION',
  'CHECK_DEVICE',
  'CHECK_PRECONDITION',
  'INSPECT_APP_CRASH',
  'COLLECT_EVIDENCE',
]);
export type FailureAnalysisCheck = z.infer<typeof FailureAnalysisCheck>;

/** The AI's view of why a mobile run failed. It stands beside the run's own result and never replaces it. */
export const FailureAnalysisResult = z.strictObject({
  schemaVersion: z.literal('1'),
  requestRef: Uuid,
  /** The hash of what was analysed. */
  evidenceRef: Sha256Hex,
  classification: FailureClassification.catch('UNKNOWN'),
  summary: boundedText(1200),
  findings: z
    .array(
      z.strictObject({
        /** A step of the test case, a step of the scenario or a reported event. */
        eventRef: z.string().regex(/^(?:source|step|event)_[1-9]\d{0,3}$/),
        explanation: boundedText(1200),
        checks: knownCodes(FailureAnalysisCheck),
      }),
    )
    .min(1)
    .max(20),
  requiresReview: z.literal(true),
  originalResultPreserved: z.literal(true),
});
export type FailureAnalysisResult = z.infer<typeof FailureAnalysisResult>;
