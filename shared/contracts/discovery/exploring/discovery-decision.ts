import { z } from 'zod';
import { boundedText, DiscoveryRef, Language, LeaseToken, Version } from '../../primitives.ts';
import { rule } from '../../record-rule.ts';
import {
  ActionType,
  DecisionKind,
  DiscoveryErrorCode,
  DiscoveryScrollDirection,
} from '../discovery-codes.ts';
import { QuestionCategory } from '../discovery-interaction.ts';
import { ProbeId } from '../discovery-selection.ts';

/** What the AI decided about one screen. */
export const DiscoveryDecision = z.strictObject({
  schemaVersion: z.literal('1'),
  requestRef: z.string(),
  observationRef: z.string(),
  executionEpoch: z.int(),
  kind: DecisionKind,
  screen: z.strictObject({
    title: z.string(),
    summary: z.string(),
    stateHint: z.enum(['NORMAL', 'LOGIN', 'PERMISSION', 'ERROR', 'LOADING', 'UNKNOWN']),
  }),
  rationale: z.string(),
  action: z
    .strictObject({
      type: ActionType,
      elementRef: z.string().nullable(),
      direction: DiscoveryScrollDirection.nullable(),
      waitMs: z.int().nullable(),
    })
    .nullable(),
  question: z
    .strictObject({
      category: QuestionCategory,
      prompt: z.string(),
      requiredInputs: z.array(boundedText(120)).max(12).optional(),
    })
    .nullable(),
  completion: z
    .strictObject({
      reason: z.enum(['NO_SAFE_ACTION', 'LIMIT_REACHED', 'TARGET_REACHED']),
      summary: z.string(),
    })
    .nullable(),
});
export type DiscoveryDecision = z.infer<typeof DiscoveryDecision>;

export const DecisionRequest = z.strictObject({
  requestRef: DiscoveryRef,
  observationRef: DiscoveryRef,
  expectedRunVersion: Version,
  executionEpoch: Version,
  leaseToken: LeaseToken,
  probeId: ProbeId,
  locale: Language,
});
export type DecisionRequest = z.infer<typeof DecisionRequest>;

const receiptFields = {
  requestRef: DiscoveryRef,
  observationRef: DiscoveryRef,
  executionEpoch: Version,
  status: z.enum(['PROCESSING', 'SUCCEEDED', 'FAILED', 'UNKNOWN']),
  acceptedRunVersion: Version.nullable(),
  currentRunVersion: Version,
  decision: DiscoveryDecision.nullable(),
  /** Names the action that the decision asks for. */
  actionKey: DiscoveryRef.nullable(),
  safeErrorCode: DiscoveryErrorCode.nullable(),
  replayed: z.boolean(),
};
type Receipt = z.infer<z.ZodObject<typeof receiptFields>>;

const hasOneBranch = ({ kind, action, question, completion }: DiscoveryDecision) =>
  (action !== null) === (kind === 'ACTION') &&
  (question !== null) === (kind === 'ASK_USER') &&
  (completion !== null) === (kind === 'COMPLETE');

function isConsistent(receipt: Receipt): boolean {
  const { status, decision, acceptedRunVersion } = receipt;
  const hasSucceeded = status === 'SUCCEEDED';
  const hasFailed = status === 'FAILED' || status === 'UNKNOWN';
  return (
    (decision !== null) === hasSucceeded &&
    (acceptedRunVersion !== null) === hasSucceeded &&
    (acceptedRunVersion ?? 0) <= receipt.currentRunVersion &&
    (receipt.actionKey !== null) === (decision?.kind === 'ACTION') &&
    (receipt.safeErrorCode !== null) === hasFailed &&
    (decision === null ||
      (decision.requestRef === receipt.requestRef &&
        decision.observationRef === receipt.observationRef &&
        decision.executionEpoch === receipt.executionEpoch))
  );
}

export const DecisionReceipt = z.strictObject(receiptFields).check(
  rule(({ decision }) => decision === null || hasOneBranch(decision), 'Inconsistent decision branch'),
  rule(isConsistent, 'Inconsistent decision receipt'),
);
export type DecisionReceipt = z.infer<typeof DecisionReceipt>;
