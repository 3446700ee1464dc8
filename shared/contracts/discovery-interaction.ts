import { z } from 'zod';
import { DateTime } from './date-time.ts';
import { DiscoveryRunStatus } from './discovery-codes.ts';
import { boundedText, DiscoveryRef, Language, LeaseToken, LowerCaseUuid, Version } from './primitives.ts';
import { rule } from './record-rule.ts';
import { agreesWithRun } from './run-fence.ts';

export const QuestionCategory = z.enum([
  'LOGIN',
  'OTP',
  'CAPTCHA',
  'BIOMETRIC',
  'APP_PERMISSION',
  'NAVIGATION_HELP',
  'BLOCKED_STATE',
]);
export type QuestionCategory = z.infer<typeof QuestionCategory>;

export const InteractionRef = LowerCaseUuid;

/** The fields of a question, for records that say more about it. */
export const interactionFields = {
  interactionRef: InteractionRef,
  executionEpoch: Version,
  version: Version,
  status: z.enum(['PENDING', 'ANSWERED', 'EXPIRED', 'CANCELLED']),
  category: QuestionCategory,
  prompt: boundedText(1000).nullable(),
  promptKey: z
    .enum([
      'appDiscovery.wait.privacy',
      'appDiscovery.wait.appBlocked',
      'appDiscovery.wait.deviceDisconnected',
      'appDiscovery.wait.actionUnknown',
    ])
    .nullable(),
  deadlineAt: DateTime,
};

/** A question is worded either by the AI or by one of the system's own texts. */
export const hasOnePrompt = (question: { prompt: string | null; promptKey: string | null }) =>
  (question.prompt === null) !== (question.promptKey === null);

/** A question that a run asks its user. */
export const Interaction = z.strictObject(interactionFields).check(rule(hasOnePrompt));
export type Interaction = z.infer<typeof Interaction>;

const openRequestFields = {
  locale: Language.default('ko'),
  interactionRef: InteractionRef,
  expectedRunVersion: Version,
  executionEpoch: Version,
  leaseToken: LeaseToken,
};

/** Opens a question: one that the AI decided to ask, or one that the computer has itself. */
export const InteractionOpenRequest = z.discriminatedUnion('source', [
  z.strictObject({ source: z.literal('DECISION'), ...openRequestFields, requestRef: DiscoveryRef }),
  z.strictObject({
    source: z.literal('LOCAL_BLOCK'),
    ...openRequestFields,
    code: z.enum(['PRIVACY_BLOCKED', 'APP_BLOCKED', 'DEVICE_DISCONNECTED', 'ACTION_UNKNOWN']),
  }),
]);
export type InteractionOpenRequest = z.infer<typeof InteractionOpenRequest>;

export const InteractionExpireRequest = z.strictObject({
  expectedRunVersion: Version,
  executionEpoch: Version,
  interactionVersion: Version,
  leaseToken: LeaseToken,
});
export type InteractionExpireRequest = z.infer<typeof InteractionExpireRequest>;

const acknowledgementFields = {
  serverTime: DateTime,
  currentRunVersion: Version,
  currentExecutionEpoch: Version,
  currentStatus: DiscoveryRunStatus,
  interaction: Interaction,
  originalRunVersion: Version,
  acceptedRunVersion: Version,
  executionEpoch: Version,
  replayed: z.boolean(),
};

export const InteractionOpenAck = z
  .strictObject(acknowledgementFields)
  .check(
    rule(
      (ack) =>
        ack.acceptedRunVersion === ack.originalRunVersion + 1 &&
        ack.interaction.executionEpoch === ack.executionEpoch &&
        agreesWithRun({ ...ack, status: 'WAITING_USER' }) &&
        (ack.replayed || ack.interaction.status === 'PENDING'),
    ),
  );
export type InteractionOpenAck = z.infer<typeof InteractionOpenAck>;

export const InteractionAction = z.enum(['CONTINUE', 'SKIP', 'STOP']);
export type InteractionAction = z.infer<typeof InteractionAction>;

type Resolution = {
  status: 'PREPARING' | 'FINALIZING' | 'CANCEL_REQUESTED';
  action: InteractionAction | null;
  outcome: 'ANSWERED' | 'EXPIRED' | 'CANCELLED';
};

/** Whether the run went on as the way in which its question ended demands. */
function followsOutcome({ status, action, outcome }: Resolution): boolean {
  if (outcome === 'EXPIRED') return action === null && status === 'FINALIZING';
  if (outcome === 'CANCELLED') return action === null && status === 'CANCEL_REQUESTED';
  if (action === 'CONTINUE') return status === 'PREPARING';
  if (action === 'STOP') return status === 'FINALIZING';
  return action === 'SKIP' && status !== 'CANCEL_REQUESTED';
}

/** What became of a question that was answered, ran out or was withdrawn. */
export const InteractionResolution = z
  .strictObject({
    ...acknowledgementFields,
    status: z.enum(['PREPARING', 'FINALIZING', 'CANCEL_REQUESTED']),
    action: InteractionAction.nullable(),
    outcome: z.enum(['ANSWERED', 'EXPIRED', 'CANCELLED']),
  })
  .check(
    rule(
      (ack) =>
        ack.acceptedRunVersion === ack.originalRunVersion + 1 &&
        ack.executionEpoch === ack.interaction.executionEpoch + 1 &&
        ack.interaction.status === ack.outcome &&
        ack.interaction.version === 2 &&
        agreesWithRun(ack) &&
        followsOutcome(ack),
    ),
  );
export type InteractionResolution = z.infer<typeof InteractionResolution>;

/** The user's answer. Its bounds stand apart, in `validateInteractionAnswer`. */
export const InteractionAnswer = z.strictObject({
  expectedRunVersion: z.int(),
  interactionVersion: z.int(),
  action: InteractionAction,
  answer: z.string().nullable(),
  idempotencyKey: z.string(),
});
export type InteractionAnswer = z.infer<typeof InteractionAnswer>;
