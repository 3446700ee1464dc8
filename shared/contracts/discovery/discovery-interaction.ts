import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { boundedText, LowerCaseUuid, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';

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

export const InteractionAction = z.enum(['CONTINUE', 'SKIP', 'STOP']);
export type InteractionAction = z.infer<typeof InteractionAction>;

/** The user's answer. Its bounds stand apart, in `validateInteractionAnswer`. */
export const InteractionAnswer = z.strictObject({
  expectedRunVersion: z.int(),
  interactionVersion: z.int(),
  action: InteractionAction,
  answer: z.string().nullable(),
  idempotencyKey: z.string(),
});
export type InteractionAnswer = z.infer<typeof InteractionAnswer>;
