/*
 * Defines the flat receipt for an answer given after a restart and checks it at three levels. The
 * schema checks the receipt against itself, `flattenWaitingResolution` builds it from the
 * service's nested reply, and `matchesWaitingRequest` compares it with the command and run it
 * should belong to. Apart from these, `assertPrivateAnswer` checks the text of an answer. An
 * accepted answer moves the run by exactly one version and one epoch: a question at version 16 and
 * epoch 3 gives 17 and 4.
 */
import { z } from 'zod';
import { DateTime } from '../../../shared/contracts/date-time.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  InteractionAction,
  InteractionRef,
} from '../../../shared/contracts/discovery/discovery-interaction.ts';
import type { DiscoveryRunRef } from '../../../shared/contracts/discovery/discovery-requests.ts';
import {
  InteractionResolutionReceipt,
  type WaitingResumeCommand,
} from '../../../shared/contracts/discovery/discovery-resume.ts';
import { validateInteractionAnswer } from '../../../shared/contracts/discovery/interaction-answer-check.ts';
import { agreesWithRun, currentRunFields } from '../../../shared/contracts/discovery/run-fence.ts';
import { ScopeId, Uuid, Version } from '../../../shared/contracts/primitives.ts';
import { rule } from '../../../shared/contracts/record-rule.ts';
import { maskSecretText } from '../../../shared/contracts/secret-masking.ts';
import { parseOrFail } from '../run/ensure.ts';

/**
 * `questionVersion` can only be 2, so `matchesWaitingRequest` accepts no answer but one given at
 * `interactionVersion` 1.
 */
const receiptFields = {
  projectId: ScopeId,
  runId: ScopeId,
  commandRef: Uuid,
  interactionRef: InteractionRef,
  questionEpoch: Version,
  questionVersion: z.literal(2),
  deadlineAt: DateTime,
  originalRunVersion: Version,
  acceptedRunVersion: Version,
  executionEpoch: Version,
  status: z.enum(['PREPARING', 'FINALIZING']),
  action: InteractionAction.nullable(),
  outcome: z.enum(['ANSWERED', 'EXPIRED']),
  ...currentRunFields,
};
type Fields = z.infer<z.ZodObject<typeof receiptFields>>;

/**
 * An action is present exactly when the question was answered. CONTINUE needs PREPARING, SKIP goes
 * with either status, and an expired question, which has no action, needs FINALIZING.
 */
function hasFittingStatus({ action, outcome, status }: Fields): boolean {
  if ((action !== null) !== (outcome === 'ANSWERED')) return false;
  if (action === 'CONTINUE') return status === 'PREPARING';
  return action === 'SKIP' || status === 'FINALIZING';
}

/**
 * Whether a receipt fits the run's position. While the run has not moved on, a replayed receipt has to fit as exactly
 * as a first one.
 */
function agrees(receipt: Fields): boolean {
  // With accepted version 17 and current version 17, a replayed receipt is checked as if
  // `replayed` were false; with current version 19 the flag stays.
  const hasMoved = receipt.currentRunVersion !== receipt.acceptedRunVersion;
  return agreesWithRun({ ...receipt, replayed: receipt.replayed && hasMoved });
}

/** What the service has made of an answer that was given after a restart. */
export const WaitingRecoveryReceipt = z
  .strictObject(receiptFields)
  .check(
    rule(
      (receipt) =>
        receipt.acceptedRunVersion === receipt.originalRunVersion + 1 &&
        receipt.executionEpoch === receipt.questionEpoch + 1 &&
        hasFittingStatus(receipt) &&
        agrees(receipt),
    ),
  );
export type WaitingRecoveryReceipt = z.infer<typeof WaitingRecoveryReceipt>;

export function flattenWaitingResolution(reply: unknown): WaitingRecoveryReceipt {
  const { projectId, runId, commandRef, resolution } = parseOrFail(
    InteractionResolutionReceipt,
    reply,
    'PROTOCOL_UNSUPPORTED',
  );
  // The receipt schema is strict and refuses unknown keys, so `serverTime` and the nested
  // `interaction` must be taken out before the rest is spread in.
  const { interaction, serverTime: _serverTime, ...fields } = resolution;
  const receipt = {
    projectId,
    runId,
    commandRef,
    interactionRef: interaction.interactionRef,
    questionEpoch: interaction.executionEpoch,
    questionVersion: interaction.version,
    deadlineAt: interaction.deadlineAt,
    ...fields,
  };
  // The second parse applies the rules between fields, which the flat form has to meet.
  return parseOrFail(WaitingRecoveryReceipt, receipt, 'PROTOCOL_UNSUPPORTED');
}

/**
 * An expired question carries no action, so the action is compared only when the outcome is
 * ANSWERED.
 */
export const matchesWaitingRequest = (
  { commandRef, interactionRef, executionEpoch, answer }: WaitingResumeCommand,
  receipt: WaitingRecoveryReceipt,
  run: DiscoveryRunRef,
): boolean =>
  receipt.projectId === run.projectId &&
  receipt.runId === run.runId &&
  receipt.commandRef === commandRef &&
  receipt.interactionRef === interactionRef &&
  receipt.originalRunVersion === answer.expectedRunVersion &&
  receipt.questionEpoch === executionEpoch &&
  receipt.questionVersion === answer.interactionVersion + 1 &&
  (receipt.outcome !== 'ANSWERED' || receipt.action === answer.action);

/**
 * Four digits in a row anywhere are enough: '1234' is blocked, '12 34' is not.
 */
const digits = /\d{4}/;

/** An answer is kept and sent as text, so it must hold nothing that belongs to the user alone. */
export function assertPrivateAnswer(answer: string | null): void {
  // Only the text is in question here; the other fields are fixed values that complete the command
  // for the validator.
  try {
    validateInteractionAnswer({
      expectedRunVersion: 1,
      interactionVersion: 1,
      action: 'CONTINUE',
      answer,
      idempotencyKey: 'waiting-validation',
    });
  } catch (error) {
    // Only the validator's schema failure is renamed to INPUT_INVALID, with its paths kept; other
    // errors pass through unchanged.
    if (!(error instanceof DiscoveryContractError) || error.code !== 'AI_SCHEMA_INVALID') throw error;
    throw new DiscoveryContractError('INPUT_INVALID', error.paths);
  }
  // Text that masking would alter counts as holding a secret. A null answer has no text to check.
  if (answer !== null && (maskSecretText(answer) !== answer || digits.test(answer))) {
    throw new DiscoveryContractError('PRIVACY_BLOCKED', ['answer']);
  }
}
