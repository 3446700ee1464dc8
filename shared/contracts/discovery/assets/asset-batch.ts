import { z } from 'zod';
import { DateTime } from '../../date-time.ts';
import { boundedText, Language, SafeRef, Sha256Hex, Version } from '../../primitives.ts';
import { isDistinct, rule } from '../../record-rule.ts';
import { TokenUsage } from '../ai-trace.ts';
import { DiscoveryErrorCode } from '../discovery-codes.ts';
import { DISCOVERY_LIMITS } from '../discovery-limits.ts';
import { ProbeId } from '../discovery-selection.ts';

const { chunkScreens, chunkTransitions, chunkTestCases, stepsPerCase } = DISCOVERY_LIMITS;
const mostSteps = chunkTestCases * stepsPerCase;

const largestInt64 = 9_223_372_036_854_775_807n;

/** The version of a project's design graph. It outgrows a number, so it travels as decimal text. */
export const GraphVersion = z
  .string()
  .regex(/^(?:0|[1-9]\d{0,18})$/, { abort: true })
  .refine((text) => BigInt(text) <= largestInt64);

/** References without repeats. */
export const distinctRefs = (most: number) => z.array(SafeRef).max(most).refine(isDistinct);

/** Asks the AI to turn observed screens into designs and test cases. */
export const AssetBatchRequest = z.strictObject({
  requestRef: SafeRef,
  batchRef: SafeRef,
  expectedRunVersion: Version,
  executionEpoch: Version,
  screenRefs: distinctRefs(chunkScreens).min(1),
  locale: Language,
  transitionRefs: distinctRefs(chunkTransitions).optional(),
  probeId: ProbeId,
});
export type AssetBatchRequest = z.infer<typeof AssetBatchRequest>;

/** What a batch holds, before it is applied to the project. */
export const AssetBatch = z.strictObject({
  batchRef: SafeRef,
  payloadHash: Sha256Hex,
  status: z.enum(['PREPARED', 'APPLIED', 'FAILED', 'SKIPPED']),
  expectedGraphVersion: GraphVersion,
  counts: z.strictObject({
    designs: z.int().min(0).max(chunkScreens),
    connections: z.int().min(0).max(chunkTransitions),
    testCases: z.int().min(0).max(chunkTestCases),
    steps: z.int().min(0).max(mostSteps),
  }),
});
export type AssetBatch = z.infer<typeof AssetBatch>;

const receiptFields = {
  projectId: SafeRef,
  runId: SafeRef,
  requestRef: SafeRef,
  batchRef: SafeRef,
  status: z.enum(['PROCESSING', 'SUCCEEDED', 'FAILED', 'UNKNOWN']),
  replayed: z.boolean(),
  selectedModel: boundedText(200),
  actualModel: boundedText(500).nullable(),
  attemptCount: z.int().min(0).max(3),
  usage: TokenUsage.nullable(),
  deadlineAt: DateTime,
  safeErrorCode: DiscoveryErrorCode.nullable(),
  batch: AssetBatch.nullable(),
};

function isConsistent(receipt: z.infer<z.ZodObject<typeof receiptFields>>): boolean {
  const { status, batch, actualModel, usage, attemptCount, safeErrorCode } = receipt;
  if (status === 'SUCCEEDED') {
    return (
      attemptCount > 0 &&
      actualModel !== null &&
      safeErrorCode === null &&
      batch?.batchRef === receipt.batchRef
    );
  }
  if (batch !== null || actualModel !== null || usage !== null) return false;
  if (status === 'PROCESSING') return safeErrorCode === null;
  // A request has failed only if it never reached the model; the outcome of one that did stays unknown.
  return safeErrorCode !== null && (status === 'FAILED') === (attemptCount === 0);
}

export const AssetBatchReceipt = z.strictObject(receiptFields).check(rule(isConsistent));
export type AssetBatchReceipt = z.infer<typeof AssetBatchReceipt>;
