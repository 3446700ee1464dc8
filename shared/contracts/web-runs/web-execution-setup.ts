import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { ScopeId, Sha256Hex } from '../primitives.ts';
import { WebEnvironment } from './web-environment.ts';
import { WebScriptDefinition } from './web-script.ts';

export const WebScriptVersion = z.strictObject({
  id: ScopeId,
  version: z.int().min(1),
  hash: Sha256Hex,
  environmentId: ScopeId,
  current: z.boolean(),
  definition: WebScriptDefinition,
  model: z.string(),
  createdAt: DateTime,
});
export type WebScriptVersion = z.infer<typeof WebScriptVersion>;

/** With what a test record may be run, as the service sees it. */
export const WebExecutionSetup = z.strictObject({
  recordId: ScopeId,
  testCaseId: ScopeId,
  recordVersion: z.int().min(0),
  canExecute: z.boolean(),
  automationEnabled: z.boolean(),
  evidenceCaptureEnabled: z.boolean(),
  environments: z.array(WebEnvironment).max(50),
  scripts: z.array(WebScriptVersion).max(20),
  nextBeforeVersion: z.int().min(1).nullable(),
});
export type WebExecutionSetup = z.infer<typeof WebExecutionSetup>;
