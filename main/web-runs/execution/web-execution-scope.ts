import { z } from 'zod';
import { HttpOrigin } from '../../../shared/contracts/http-origin.ts';
import { ScopeId, Sha256Hex, Uuid } from '../../../shared/contracts/primitives.ts';

/** What one run, or one stored login, is bound to: a version of an environment, on this computer. */
export const WebExecutionScope = z.strictObject({
  serverUrl: HttpOrigin,
  userId: ScopeId,
  projectId: ScopeId,
  environmentId: ScopeId,
  environmentHash: Sha256Hex,
  localTargetId: Uuid,
});
export type WebExecutionScope = z.infer<typeof WebExecutionScope>;
