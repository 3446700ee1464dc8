import { z } from 'zod';
import { DateTime } from '../../../../shared/contracts/date-time.ts';
import { Language, ScopeId, Sha256Hex } from '../../../../shared/contracts/primitives.ts';
import { isDistinct, rule } from '../../../../shared/contracts/record-rule.ts';
import { WebCredentialValues } from '../../../../shared/contracts/web-runs/web-credentials.ts';

export const maxInstructionsLength = 8000;

/** All but the first are final. */
export const WebScriptGenerationStatus = z.enum([
  'GENERATING',
  'REVIEW_REQUIRED',
  'NEEDS_INPUT',
  'FAILED',
  'TIMED_OUT',
  'CANCELLED',
]);
export type WebScriptGenerationStatus = z.infer<typeof WebScriptGenerationStatus>;

/** A model's work on one script, which goes on without the page. */
export const WebScriptGeneration = z.strictObject({
  id: ScopeId,
  projectId: ScopeId,
  testCaseId: ScopeId,
  environmentId: ScopeId,
  status: WebScriptGenerationStatus,
  sourceHash: Sha256Hex,
  environmentHash: Sha256Hex,
  inputHash: Sha256Hex,
  policyHash: Sha256Hex,
  selectedModel: z.string(),
  actualModel: z.string().nullable(),
  promptVersion: z.string(),
  providerCalls: z.int().min(0).max(1),
  errorCode: z.string().nullable(),
  scriptId: ScopeId.nullable(),
  scriptHash: Sha256Hex.nullable(),
  scriptVersion: z.int().min(1).nullable(),
  createdAt: DateTime,
  deadlineAt: DateTime,
  runDeadlineAt: DateTime,
  completedAt: DateTime.nullable(),
});
export type WebScriptGeneration = z.infer<typeof WebScriptGeneration>;

export const WebScriptGenerationRequest = z.strictObject({
  testCaseId: ScopeId,
  environmentId: ScopeId,
  expectedSourceHash: Sha256Hex,
  expectedEnvironmentHash: Sha256Hex,
  model: z
    .string()
    .trim()
    .regex(/^[\w.:/-]{1,200}$/),
  instructions: z.string().trim().max(maxInstructionsLength).default(''),
  /** The halves of a login that this computer can fill in. */
  credentialFields: z
    .array(WebCredentialValues.keyof())
    .max(2)
    .check(rule(isDistinct, 'Repeated field'))
    .default([]),
  locale: Language,
  /** Finds the generation again when the reply is lost. */
  idempotencyKey: z.uuid(),
});
export type WebScriptGenerationRequest = z.infer<typeof WebScriptGenerationRequest>;

/** What a script can be written with now; the hashes say what the user has seen of it. */
export type WebGenerationSetup = { models: string[]; sourceHash: string; environmentHash: string };
