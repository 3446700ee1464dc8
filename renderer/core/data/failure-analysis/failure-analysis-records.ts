import { z } from 'zod';
import { DateTime } from '../../../../shared/contracts/date-time.ts';
import { DiscoveryErrorCode } from '../../../../shared/contracts/discovery/discovery-codes.ts';
import {
  FailureAnalysisResult,
  FailureClassification,
} from '../../../../shared/contracts/mobile-runs/failure-analysis.ts';
import {
  boundedText,
  Language,
  printableText,
  ScopeId,
  Sha256Hex,
  Uuid,
} from '../../../../shared/contracts/primitives.ts';
import { isDistinct, rule } from '../../../../shared/contracts/record-rule.ts';

const AnalysisStatus = z.enum(['PROCESSING', 'REVIEW_REQUIRED', 'FAILED', 'UNKNOWN']);
const Moment = DateTime.nullable();
const ModelName = boundedText(500);
const count = (most: number) => z.int().min(1).max(most);

/** The attempt that is looked into, and the language of the answer. */
export const FailureAnalysisContext = z.strictObject({
  projectId: ScopeId,
  runId: ScopeId,
  attemptId: ScopeId,
  locale: Language,
});
export type FailureAnalysisContext = z.infer<typeof FailureAnalysisContext>;

export const FailureAnalysisSummary = z.strictObject({
  id: Uuid,
  selectedModel: ModelName,
  status: AnalysisStatus,
  contentRedactedAt: Moment,
  createdAt: DateTime,
});
export type FailureAnalysisSummary = z.infer<typeof FailureAnalysisSummary>;

/** What would be analysed, and one page of the analyses that were made of it. */
export const FailureAnalysisPreview = z
  .strictObject({
    ...FailureAnalysisContext.shape,
    evidenceHash: Sha256Hex,
    classification: FailureClassification,
    originalVerdict: z.enum(['FAILED', 'BLOCKED', 'NOT_EVALUATED']),
    sourceStepCount: count(100),
    executionStepCount: count(100),
    failedEventCount: count(1000),
    analysisEnabled: z.boolean(),
    requiresReview: z.literal(true),
    recentAnalyses: z
      .array(FailureAnalysisSummary)
      .max(20)
      .refine((analyses) => isDistinct(analyses.map(({ id }) => id))),
    nextCursor: Uuid.nullable(),
  })
  .check(rule(({ nextCursor, recentAnalyses }) => !nextCursor || nextCursor === recentAnalyses.at(-1)?.id));
export type FailureAnalysisPreview = z.infer<typeof FailureAnalysisPreview>;

export const FailureAnalysisRequest = z.strictObject({
  ...FailureAnalysisContext.shape,
  model: z.string().trim().min(1).max(500).regex(printableText),
  /** Proves that the model answers. */
  probeId: boundedText(8000),
  confirmedAnalysis: z.literal(true),
  expectedEvidenceHash: Sha256Hex,
  /** Sent again with a request whose reply was lost, so that the model is asked once. */
  idempotencyKey: Uuid,
});
export type FailureAnalysisRequest = z.infer<typeof FailureAnalysisRequest>;

const tokens = z.int().min(0).nullable();
const retentionMs = 30 * 24 * 60 * 60 * 1000;

export const FailureAnalysisRecord = z
  .strictObject({
    id: Uuid,
    ...FailureAnalysisContext.shape,
    requestRef: Uuid,
    evidenceHash: Sha256Hex,
    status: AnalysisStatus,
    selectedModel: ModelName,
    actualModel: ModelName.nullable(),
    reservedProviderAttempts: z.int().min(0).max(3),
    usage: z.strictObject({ promptTokens: tokens, completionTokens: tokens, totalTokens: tokens }).nullable(),
    costStatus: z.literal('UNAVAILABLE'),
    result: FailureAnalysisResult.nullable(),
    errorCode: DiscoveryErrorCode.nullable(),
    /** When the service has removed what the analysis says; the rest stays. */
    contentRedactedAt: Moment,
    createdAt: DateTime,
    updatedAt: DateTime,
    completedAt: Moment,
  })
  .check(rule(isConsistent));
export type FailureAnalysisRecord = z.infer<typeof FailureAnalysisRecord>;

type Draft = Omit<FailureAnalysisRecord, 'costStatus'>;

function isConsistent(record: Draft): boolean {
  const { status, result, errorCode, completedAt, contentRedactedAt } = record;
  if ((status === 'PROCESSING') !== (completedAt === null)) return false;
  if ((status === 'FAILED' || status === 'UNKNOWN') !== (errorCode !== null)) return false;
  if (contentRedactedAt !== null) {
    const isKeptLongEnough = Date.parse(contentRedactedAt) - Date.parse(completedAt ?? '') >= retentionMs;
    if (result || !isKeptLongEnough) return false;
  }
  if (status !== 'REVIEW_REQUIRED') return result === null;
  const isOwnResult =
    !result || (result.requestRef === record.requestRef && result.evidenceRef === record.evidenceHash);
  const isAnswered = record.actualModel !== null && record.reservedProviderAttempts > 0;
  return isOwnResult && isAnswered && (result !== null || contentRedactedAt !== null);
}
