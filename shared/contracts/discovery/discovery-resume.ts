/*
 * Defines the commands that take up an interrupted run again and the receipts and replies to them.
 * Besides the shape of each record, the rules compare versions, epochs and time left, so that a
 * reply for another step of the run is refused. `waitingFields` mark a resume that goes on from an
 * answered question; the command and the reply share them and the check `namesItsQuestion`.
 */
import { z } from 'zod';
import { ScopeId, Uuid, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { InteractionAnswer, InteractionRef } from './discovery-interaction.ts';
import { DISCOVERY_LIMITS } from './discovery-limits.ts';
import { DiscoveryReservation } from './discovery-reservation.ts';
import { ActiveTime } from './discovery-run.ts';
import { ModelName, ProbeId } from './discovery-selection.ts';
import { InteractionResolution } from './interaction-exchange.ts';
import { agreesWithRun, currentRunFields, RunFence } from './run-fence.ts';

/** Takes up the exploration of an interrupted run again. */
export const ExplorationResumeCommand = z.strictObject({
  commandRef: Uuid,
  ...RunFence.shape,
  nativeCleanupConfirmed: z.literal(true),
});
export type ExplorationResumeCommand = z.infer<typeof ExplorationResumeCommand>;

const resumeFields = {
  runId: ScopeId,
  projectId: ScopeId,
  commandRef: Uuid,
  originalRunVersion: Version,
  originalExecutionEpoch: Version,
  acceptedRunVersion: Version,
  executionEpoch: Version,
  activeMs: ActiveTime,
  remainingActiveMs: ActiveTime,
  status: z.literal('PREPARING'),
  ...currentRunFields,
};

/** As long as the run has not moved on, a replayed receipt has to agree with it in full too. */
function hasMovedOrAgrees(receipt: z.infer<z.ZodObject<typeof resumeFields>>): boolean {
  // The run has moved on when its current version is no longer the one that this resume produced.
  const hasMoved = receipt.currentRunVersion !== receipt.acceptedRunVersion;
  // A replay counts as one only if the run has moved. With accepted version 6 and current version
  // 6, `replayed` is passed on as false and the receipt is held to the same check as a first one;
  // with current version 8 it stays true.
  return agreesWithRun({ ...receipt, replayed: receipt.replayed && hasMoved });
}

/**
 * A resume raises version and epoch by exactly one, for example from 5 and 2 to 6 and 3. Time used
 * and time left may add up to less than the budget but not to more: after 1,200,000 ms at most
 * 600,000 ms remain.
 */
export const ExplorationResumeReceipt = z
  .strictObject(resumeFields)
  .check(
    rule(
      (receipt) =>
        receipt.acceptedRunVersion === receipt.originalRunVersion + 1 &&
        receipt.executionEpoch === receipt.originalExecutionEpoch + 1 &&
        receipt.activeMs + receipt.remainingActiveMs <= DISCOVERY_LIMITS.activeMs &&
        hasMovedOrAgrees(receipt),
    ),
  );
export type ExplorationResumeReceipt = z.infer<typeof ExplorationResumeReceipt>;

const waitingFields = {
  purpose: z.literal('WAITING_RECOVERY').optional(),
  /** The question whose answer the run goes on with. */
  interactionRef: InteractionRef.optional(),
};

/**
 * Both fields are present or both are absent; one alone is refused.
 */
const namesItsQuestion = ({ purpose, interactionRef }: z.infer<z.ZodObject<typeof waitingFields>>) =>
  (purpose === undefined) === (interactionRef === undefined);

/** Reserves an interrupted run once more, perhaps with another model. */
export const ResumeReservationCommand = z
  .strictObject({
    commandRef: Uuid,
    ...RunFence.shape,
    selectedModel: ModelName,
    probeId: ProbeId,
    ...waitingFields,
  })
  .check(rule(namesItsQuestion));
export type ResumeReservationCommand = z.infer<typeof ResumeReservationCommand>;

/**
 * At least 1 ms has to remain, since a run without time left cannot explore.
 */
const replyFields = {
  commandRef: Uuid,
  reservation: DiscoveryReservation,
  remainingActiveMs: ActiveTime.min(1),
  ...waitingFields,
};

function isResumed(reply: z.infer<z.ZodObject<typeof replyFields>>): boolean {
  const { created, run } = reply.reservation;
  // The run existed before, so a reservation that says it created one is no resume.
  if (created || run.status !== 'PREPARING' || !namesItsQuestion(reply)) return false;
  if (reply.purpose === undefined) return true;
  // The question was asked in the epoch before this one, so a run at epoch 2 needs a question of
  // epoch 1. If the run has no interaction, the first comparison fails, because `namesItsQuestion`
  // has made sure that the reply names one.
  return (
    run.interaction?.interactionRef === reply.interactionRef &&
    run.interaction?.status === 'ANSWERED' &&
    run.interaction.version === 2 &&
    run.interaction.executionEpoch === run.executionEpoch - 1
  );
}

export const ResumeReservationReply = z.strictObject(replyFields).check(rule(isResumed));
export type ResumeReservationReply = z.infer<typeof ResumeReservationReply>;

/** Answers a question whose run was interrupted while it waited. */
export const WaitingResumeCommand = z
  .strictObject({
    commandRef: Uuid,
    executionEpoch: Version,
    nativeCleanupConfirmed: z.literal(true),
    interactionRef: InteractionRef,
    answer: z.strictObject({
      ...InteractionAnswer.shape,
      expectedRunVersion: Version,
      interactionVersion: Version,
    }),
  })
  .check(rule(({ commandRef, answer }) => answer.idempotencyKey === commandRef));
export type WaitingResumeCommand = z.infer<typeof WaitingResumeCommand>;

export const InteractionResolutionReceipt = z.strictObject({
  projectId: ScopeId,
  runId: ScopeId,
  commandRef: Uuid,
  resolution: InteractionResolution,
});
export type InteractionResolutionReceipt = z.infer<typeof InteractionResolutionReceipt>;
