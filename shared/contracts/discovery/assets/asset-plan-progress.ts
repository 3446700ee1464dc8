/*
 * Validates the messages that carry out an asset plan up to the end of the run: the plan's
 * progress, the settling of a chunk, the screens-only application and the finish. The commands
 * name their plan through the fields of `AssetPlanRef`, and the receipts answer with the plan's
 * hash. The receipts of a settle and of a finish hold the run's state at the time of the command
 * next to its current state, so a replayed answer can show that the run has moved on since.
 */
import { z } from 'zod';
import { SafeRef, Sha256Hex, Uuid, Version } from '../../primitives.ts';
import { isDistinct, rule } from '../../record-rule.ts';
import { DiscoveryErrorCode, DiscoveryOutcome } from '../discovery-codes.ts';
import { DISCOVERY_LIMITS } from '../discovery-limits.ts';
import { DiscoveryCompletionReason } from '../discovery-run.ts';
import { agreesWithRun, currentRunFields } from '../run-fence.ts';
import { AssetBatch } from './asset-batch.ts';
import { AssetPlanRef } from './asset-plan.ts';

export const AssetChunkStatus = z.enum(['PENDING', 'APPLIED', 'FAILED', 'SKIPPED', 'UNKNOWN']);
export type AssetChunkStatus = z.infer<typeof AssetChunkStatus>;

/**
 * A chunk can't be settled back to PENDING, so the settle messages accept the other four states
 * alone.
 */
export const AssetChunkOutcome = AssetChunkStatus.exclude(['PENDING']);
export type AssetChunkOutcome = z.infer<typeof AssetChunkOutcome>;

const ChunkCount = z.int().min(0).max(DISCOVERY_LIMITS.assetChunks);

const statusFields = {
  projectId: SafeRef,
  runId: SafeRef,
  planId: SafeRef,
  ...AssetPlanRef.shape,
  chunks: z
    .array(z.strictObject({ batchRef: SafeRef, status: AssetChunkStatus }))
    .max(DISCOVERY_LIMITS.assetChunks),
  counts: z.strictObject({
    pending: ChunkCount,
    applied: ChunkCount,
    failed: ChunkCount,
    skipped: ChunkCount,
    unknown: ChunkCount,
  }),
  allChunksSettled: z.boolean(),
  excludedTransitions: z.int().min(0).max(DISCOVERY_LIMITS.actions),
  unavailableScreens: z.int().min(0).max(DISCOVERY_LIMITS.screens),
};

/**
 * The counts and the flag repeat what the chunks already say, so they must match exactly. Three
 * chunks that are APPLIED, UNKNOWN and PENDING need those three counts at 1, the others at 0 and
 * `allChunksSettled` false. FAILED and UNKNOWN count as settled, and a plan without chunks is
 * settled from the start.
 */
function addsUp({ chunks, counts, allChunksSettled }: z.infer<z.ZodObject<typeof statusFields>>): boolean {
  const countOf = (status: AssetChunkStatus) => chunks.filter((chunk) => chunk.status === status).length;
  return (
    isDistinct(chunks.map(({ batchRef }) => batchRef)) &&
    counts.pending === countOf('PENDING') &&
    counts.applied === countOf('APPLIED') &&
    counts.failed === countOf('FAILED') &&
    counts.skipped === countOf('SKIPPED') &&
    counts.unknown === countOf('UNKNOWN') &&
    allChunksSettled === (counts.pending === 0)
  );
}

/** How far a plan has been carried out. */
export const AssetPlanStatus = z.strictObject(statusFields).check(rule(addsUp));
export type AssetPlanStatus = z.infer<typeof AssetPlanStatus>;

/**
 * An error code is required for FAILED and UNKNOWN and forbidden for APPLIED and SKIPPED. The
 * settle request and its receipt share this test, so they can't differ on the rule.
 */
const hasFittingError = ({ status, errorCode }: { status: AssetChunkOutcome; errorCode: string | null }) =>
  (errorCode !== null) === (status === 'FAILED' || status === 'UNKNOWN');

/** Closes a chunk of the plan. */
export const AssetChunkSettle = z
  .strictObject({
    ...AssetPlanRef.shape,
    status: AssetChunkOutcome,
    errorCode: DiscoveryErrorCode.nullable(),
  })
  .check(rule(hasFittingError));
export type AssetChunkSettle = z.infer<typeof AssetChunkSettle>;

const { replayed, ...currentFence } = currentRunFields;

/**
 * The current version and epoch may equal the original ones but can't lie behind them. A payload
 * hash comes with APPLIED alone, and there it is required.
 */
export const AssetChunkSettleReceipt = z
  .strictObject({
    projectId: SafeRef,
    runId: SafeRef,
    planHash: Sha256Hex,
    batchRef: SafeRef,
    status: AssetChunkOutcome,
    errorCode: DiscoveryErrorCode.nullable(),
    payloadHash: Sha256Hex.nullable(),
    replayed,
    originalRunVersion: Version,
    originalExecutionEpoch: Version,
    ...currentFence,
  })
  .check(
    rule(
      (receipt) =>
        receipt.currentRunVersion >= receipt.originalRunVersion &&
        receipt.currentExecutionEpoch >= receipt.originalExecutionEpoch &&
        hasFittingError(receipt) &&
        (receipt.payloadHash !== null) === (receipt.status === 'APPLIED'),
    ),
  );
export type AssetChunkSettleReceipt = z.infer<typeof AssetChunkSettleReceipt>;

/** The screens of a chunk have become designs without the AI's help. */
export const ScreensOnlyApplyReceipt = z
  .strictObject({
    projectId: SafeRef,
    runId: SafeRef,
    ...AssetPlanRef.shape,
    mode: z.literal('SCREENS_ONLY'),
    replayed: z.boolean(),
    batch: AssetBatch,
  })
  .check(rule(({ batch }) => batch.counts.testCases === 0 && batch.counts.steps === 0));
export type ScreensOnlyApplyReceipt = z.infer<typeof ScreensOnlyApplyReceipt>;

/** Ends the run once every chunk is settled. */
export const AssetFinishCommand = z.strictObject({ commandRef: Uuid, ...AssetPlanRef.shape });
export type AssetFinishCommand = z.infer<typeof AssetFinishCommand>;

const finishFields = {
  projectId: SafeRef,
  runId: SafeRef,
  planHash: Sha256Hex,
  commandRef: Uuid,
  originalRunVersion: Version,
  acceptedRunVersion: Version,
  originalExecutionEpoch: Version,
  executionEpoch: Version,
  status: DiscoveryOutcome,
  completionReason: DiscoveryCompletionReason,
  errorCode: DiscoveryErrorCode.nullable(),
  eventSequence: Version,
  /** The device's release directly follows the end of the run. */
  cleanupEventSequence: Version,
  deviceReleaseConfirmed: z.literal(true),
  ...currentRunFields,
};

/**
 * Finishing moves version and epoch on by exactly one, and the cleanup event comes right after the
 * finish event: version 7 and epoch 2 become 8 and 3, and event 40 is followed by cleanup event
 * 41. FAILED needs an error code, COMPLETED forbids one and needs EXPLORATION_COMPLETE, while
 * PARTIAL and CANCELLED pass with or without one.
 */
const isFinish = (receipt: z.infer<z.ZodObject<typeof finishFields>>) =>
  receipt.acceptedRunVersion === receipt.originalRunVersion + 1 &&
  receipt.executionEpoch === receipt.originalExecutionEpoch + 1 &&
  receipt.cleanupEventSequence === receipt.eventSequence + 1 &&
  (receipt.status !== 'FAILED' || receipt.errorCode !== null) &&
  (receipt.status !== 'COMPLETED' ||
    (receipt.errorCode === null && receipt.completionReason === 'EXPLORATION_COMPLETE')) &&
  agreesWithRun(receipt);

export const AssetFinishReceipt = z.strictObject(finishFields).check(rule(isFinish));
export type AssetFinishReceipt = z.infer<typeof AssetFinishReceipt>;
