import { z } from 'zod';
import { boundedText, DiscoveryRef, isTrimmed, Language, ScopeId, Uuid, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { InteractionAction, InteractionAnswer, InteractionRef } from './discovery-interaction.ts';
import { DiscoverySelection, DiscoveryStartIntent, ProbeId } from './discovery-selection.ts';

export const DiscoveryRunRef = z.strictObject({ projectId: ScopeId, runId: ScopeId });
export type DiscoveryRunRef = z.infer<typeof DiscoveryRunRef>;

export const isSameRun = (first: DiscoveryRunRef, second: DiscoveryRunRef) =>
  first.projectId === second.projectId && first.runId === second.runId;

export const DiscoveryStartRequest = z.strictObject({
  selection: DiscoverySelection,
  intent: DiscoveryStartIntent,
  locale: Language,
});
export type DiscoveryStartRequest = z.infer<typeof DiscoveryStartRequest>;

export const DiscoveryProjectQuery = z.strictObject({ projectId: ScopeId });
export type DiscoveryProjectQuery = z.infer<typeof DiscoveryProjectQuery>;

/** The user's wish to stop a run, with or without what it has found so far. */
export const CancelIntent = z.strictObject({ idempotencyKey: DiscoveryRef, preserveResults: z.boolean() });
export type CancelIntent = z.infer<typeof CancelIntent>;

export const DiscoveryCancelRequest = z.strictObject({
  ...DiscoveryRunRef.shape,
  intent: CancelIntent,
  locale: Language.optional(),
});
export type DiscoveryCancelRequest = z.infer<typeof DiscoveryCancelRequest>;

/** Goes on with the assets of a run whose exploration is over. */
export const DiscoveryResumeRequest = z.strictObject({
  ...DiscoveryRunRef.shape,
  selectedModel: boundedText(200).refine(isTrimmed),
  probeId: ProbeId,
});
export type DiscoveryResumeRequest = z.infer<typeof DiscoveryResumeRequest>;

export const DiscoveryExplorationResumeRequest = z.strictObject({
  ...DiscoveryResumeRequest.shape,
  locale: Language.optional(),
});
export type DiscoveryExplorationResumeRequest = z.infer<typeof DiscoveryExplorationResumeRequest>;

/** Answers a question whose run was interrupted while it waited. */
export const WaitingResumeRequest = z.strictObject({
  ...DiscoveryRunRef.shape,
  expectedRunVersion: Version,
  executionEpoch: Version,
  interactionRef: InteractionRef,
  interactionVersion: Version,
  action: InteractionAction,
  answer: z.string().max(1000).nullable(),
  locale: Language.optional(),
});
export type WaitingResumeRequest = z.infer<typeof WaitingResumeRequest>;

/** Names an input field that the device shows. */
export const InputFieldId = z.string().regex(/^field-\d+$/);

/** An answer with what the user typed for the app's own fields; that part never leaves the computer. */
export const DiscoveryAnswer = z
  .strictObject({
    ...InteractionAnswer.shape,
    localInputs: z
      .array(
        z.strictObject({
          id: InputFieldId,
          value: boundedText(1000).refine((text) => !/[\0\n\r]/.test(text)),
        }),
      )
      .min(1)
      .max(12)
      .optional(),
  })
  .check(rule(({ localInputs, action }) => localInputs === undefined || action === 'CONTINUE'));
export type DiscoveryAnswer = z.infer<typeof DiscoveryAnswer>;

export const DiscoveryAnswerRequest = z.strictObject({
  ...DiscoveryRunRef.shape,
  interactionRef: Uuid,
  answer: DiscoveryAnswer,
});
export type DiscoveryAnswerRequest = z.infer<typeof DiscoveryAnswerRequest>;
