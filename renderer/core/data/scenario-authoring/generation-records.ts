import { z } from 'zod';
import { knownCodes } from '../../../../shared/contracts/known-codes.ts';
import { ElementAction } from '../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import type { Language } from '../../../../shared/contracts/primitives.ts';
import {
  codeSchema,
  GENERATION_REASON_KEYS,
  GENERATION_STATUS_KEYS,
  GENERATION_WARNING_KEYS,
} from './message-keys.ts';
import { ScenarioRunHistory } from './scenario-run-history.ts';

/** What scenarios of a test case can be written from, and what has been written. */
export const GenerationSetup = z.object({
  /** Changes with everything in the test case that a scenario depends on. */
  sourceHash: z.string(),
  /** Another value means that the same request would be answered in another way. */
  generationPolicy: z.unknown(),
  /** Collected screens. */
  mappings: z.array(
    z.object({ id: z.string(), appId: z.string(), appName: z.string(), capturedAt: z.string() }),
  ),
  generations: z.array(
    z.object({
      id: z.string(),
      appId: z.string(),
      createdAt: z.string(),
      status: codeSchema(GENERATION_STATUS_KEYS),
    }),
  ),
});
export type GenerationSetup = z.infer<typeof GenerationSetup>;

/** One step of a candidate, beside what the test case says of it. */
const PreviewStep = z.object({
  sourceStepTitle: z.string(),
  action: ElementAction,
  targetLabel: z.string(),
  sourceExpectedResult: z.string().nullish(),
  /** The name under which this computer keeps what is typed. */
  valueRef: z.string().nullish(),
  expectedText: z.string().nullish(),
});
export type PreviewStep = z.infer<typeof PreviewStep>;

/** A scenario that the model has written, for somebody to read and accept. */
export const ScenarioGeneration = z.object({
  id: z.string(),
  /** Sent back with the acceptance, which fails when the candidate has changed meanwhile. */
  revision: z.number(),
  status: codeSchema(GENERATION_STATUS_KEYS),
  /** The record of the app that it is for. */
  appId: z.string(),
  /** False once the test case or the collected screens have changed since. */
  contextCurrent: z.boolean(),
  /** The hash of all that is reviewed. */
  reviewHash: z.string().nullish(),
  errorCode: z.string().nullish(),
  selectedModel: z.string(),
  actualModel: z.string().nullish(),
  providerAttempts: z.number(),
  usage: z.object({ totalTokens: z.number().nullish() }).nullish(),
  /** Set when no model was called, as an earlier result still fits. */
  reusedFromGenerationId: z.string().nullish(),
  /** Absent, like the preview, while the model is at work. */
  candidate: z
    .object({
      missingInputs: z.array(
        z.object({
          sourceStepRef: z.string().nullable(),
          /** Missing when the model names one that nobody knows. */
          reason: codeSchema(GENERATION_REASON_KEYS).optional().catch(undefined),
        }),
      ),
      warnings: knownCodes(codeSchema(GENERATION_WARNING_KEYS)),
    })
    .nullish(),
  preview: z.array(PreviewStep).nullish(),
  executionHistory: ScenarioRunHistory.nullish(),
});
export type ScenarioGeneration = z.infer<typeof ScenarioGeneration>;

export type GenerationRequest = {
  projectId: string;
  testCaseId: string;
  mappingRef: string;
  model: string;
  expectedSourceHash: string;
  locale: Language;
  /** The service answers and charges each once. */
  idempotencyKey: string;
} & ({ reuseOnly: true } | { probeId: string });

/** Names what was reviewed; the service refuses it once that has changed. */
export type AcceptRequest = {
  projectId: string;
  generationId: string;
  expectedRevision: number;
  reviewHash: string;
};
