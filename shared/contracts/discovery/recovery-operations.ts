/*
 * Defines the Zod schemas for recovering an interrupted run in three steps: checking where it
 * stands, settling it and reporting the cleanup. Requests carry the run fence, so they name the
 * version and epoch they were built against. The replies to a check and to a settlement are also
 * checked across their fields, by predicates wrapped in rule. RecoveryOperation puts the three
 * requests under one discriminator and adapts the first two payloads.
 */
import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { boundedText, ScopeId, Uuid, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { DiscoveryErrorCode, DiscoveryOutcome, DiscoveryRunStatus } from './discovery-codes.ts';
import { DiscoverySelection } from './discovery-selection.ts';
import { agreesWithRun, currentRunFields, RunFence } from './run-fence.ts';

const RecoveryPurpose = z.enum(['EXPLORATION_RECOVERY', 'WAITING_RECOVERY']);

/** Asks where an interrupted run stands. */
export const RecoveryCheckRequest = z.strictObject({
  ...RunFence.shape,
  purpose: RecoveryPurpose.optional(),
});
export type RecoveryCheckRequest = z.infer<typeof RecoveryCheckRequest>;

/**
 * Kept apart from the schema so that fitsPurpose can take its parameter type from the same fields.
 */
const checkFields = {
  ...DiscoverySelection.shape,
  runId: ScopeId,
  ...RunFence.shape,
  purpose: RecoveryPurpose.optional(),
  status: DiscoveryRunStatus.exclude(['CREATED']),
  serverTime: DateTime,
};

/**
 * PREPARING passes only with EXPLORATION_RECOVERY, and WAITING_USER only with WAITING_RECOVERY.
 * Without a purpose both are refused, while FINALIZING passes.
 */
function fitsPurpose({ purpose, status }: z.infer<z.ZodObject<typeof checkFields>>): boolean {
  const isExploring = status === 'PREPARING' || status === 'EXPLORING';
  const isWaiting = status === 'WAITING_USER';
  if (purpose === 'EXPLORATION_RECOVERY') return isExploring;
  if (purpose === 'WAITING_RECOVERY') return isWaiting;
  return !isExploring && !isWaiting;
}

export const RecoveryCheckReply = z.strictObject(checkFields).check(rule(fitsPurpose));
export type RecoveryCheckReply = z.infer<typeof RecoveryCheckReply>;

/** Settles an interrupted run; only once its session on the device is known to have ended. */
export const SettleCommand = z.strictObject({
  commandRef: Uuid,
  ...RunFence.shape,
  sessionCleanupConfirmed: z.literal(true),
  errorCode: DiscoveryErrorCode.nullable(),
});
export type SettleCommand = z.infer<typeof SettleCommand>;

/**
 * The status list is wider than a settlement can reach, since a run settled before may report an
 * outcome such as COMPLETED.
 */
const settleFields = {
  commandRef: Uuid,
  originalRunVersion: Version,
  acceptedRunVersion: Version,
  originalExecutionEpoch: Version,
  executionEpoch: Version,
  status: z.enum(['FINALIZING', ...DiscoveryOutcome.options]),
  eventSequence: Version,
  nativeCleanupConfirmed: z.literal(true),
  ...currentRunFields,
};

/**
 * Judges the command by differences: version 4 to 5 with epoch 1 to 2 fits FAILED, while
 * FINALIZING needs the epoch unchanged.
 */
function movesFence(receipt: z.infer<z.ZodObject<typeof settleFields>>): boolean {
  const versionStep = receipt.acceptedRunVersion - receipt.originalRunVersion;
  const epochStep = receipt.executionEpoch - receipt.originalExecutionEpoch;
  // Settled before: nothing moves.
  if (versionStep === 0) return epochStep === 0;
  // Also refuses a negative step, where the accepted version lies behind the original.
  if (versionStep !== 1) return false;
  if (receipt.status === 'FINALIZING') return epochStep === 0;
  return (receipt.status === 'FAILED' || receipt.status === 'CANCELLED') && epochStep === 1;
}

/**
 * Both predicates are needed: movesFence never looks at the current fields, and agreesWithRun
 * never looks at the original ones.
 */
export const SettleReceipt = z
  .strictObject(settleFields)
  .check(rule((receipt) => movesFence(receipt) && agreesWithRun(receipt)));
export type SettleReceipt = z.infer<typeof SettleReceipt>;

/** Reports that a finished run has left nothing behind on the device. */
export const CleanupReportRequest = z.strictObject({
  projectId: boundedText(200),
  ...RunFence.shape,
  sessionCleanupConfirmed: z.literal(true),
});
export type CleanupReportRequest = z.infer<typeof CleanupReportRequest>;

export const CleanupReportReceipt = z.strictObject({
  runId: boundedText(200),
  eventId: boundedText(200),
  sequence: Version,
  replayed: z.boolean(),
});
export type CleanupReportReceipt = z.infer<typeof CleanupReportReceipt>;

/** A step of the recovery that the signed-in user takes when the agent itself cannot. */
export const RecoveryOperation = z.discriminatedUnion('operation', [
  z.strictObject({
    operation: z.literal('CHECK'),
    payload: RecoveryCheckRequest.omit({ purpose: true }),
  }),
  z.strictObject({
    operation: z.literal('SETTLE'),
    // A user's stop is no failure, so there is no code to give.
    payload: z.strictObject({ ...SettleCommand.shape, errorCode: z.null().optional() }),
  }),
  z.strictObject({ operation: z.literal('CLEANUP'), payload: CleanupReportRequest }),
]);
export type RecoveryOperation = z.infer<typeof RecoveryOperation>;
