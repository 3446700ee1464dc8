import { z } from 'zod';
import {
  InteractionAnswer,
  InteractionRef,
} from '../../../shared/contracts/discovery/discovery-interaction.ts';
import type { WaitingResumeCommand } from '../../../shared/contracts/discovery/discovery-resume.ts';
import { Version } from '../../../shared/contracts/primitives.ts';

/** The user's answer to a question that was open when the application ended. */
export const WaitingAnswerChoice = z.strictObject({
  executionEpoch: Version,
  interactionRef: InteractionRef,
  answer: z.strictObject({
    ...InteractionAnswer.omit({ idempotencyKey: true }).shape,
    expectedRunVersion: Version,
    interactionVersion: Version,
  }),
});
export type WaitingAnswerChoice = z.infer<typeof WaitingAnswerChoice>;

/** The answer that a command has carried to the service. */
export function answerOf({
  executionEpoch,
  interactionRef,
  answer,
}: WaitingResumeCommand): WaitingAnswerChoice {
  const { idempotencyKey: _key, ...given } = answer;
  return WaitingAnswerChoice.parse({ executionEpoch, interactionRef, answer: given });
}
