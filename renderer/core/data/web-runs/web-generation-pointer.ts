import { z } from 'zod';
import { DateTime } from '../../../../shared/contracts/date-time.ts';
import { HttpOrigin } from '../../../../shared/contracts/http-origin.ts';
import { ScopeId } from '../../../../shared/contracts/primitives.ts';
import type { WebScriptGeneration } from './web-script-generation.ts';

/** Who has a script written, and for what. */
const WebGenerationScope = z.strictObject({
  serverUrl: HttpOrigin,
  userId: ScopeId,
  projectId: ScopeId,
  recordId: ScopeId,
  testCaseId: ScopeId,
});
export type WebGenerationScope = z.infer<typeof WebGenerationScope>;

/** Leads back to a generation after its dialog or the page has closed. */
const WebGenerationPointer = z.strictObject({
  schemaVersion: z.literal(1),
  scope: WebGenerationScope,
  environmentId: ScopeId,
  idempotencyKey: z.uuid(),
  generationId: ScopeId.nullable(),
  createdAt: DateTime,
  cancelRequested: z.boolean(),
});
export type WebGenerationPointer = z.infer<typeof WebGenerationPointer>;

const longestText = 8192;
const furthestAhead = 60_000;
const longestAge = 24 * 60 * 60_000;

export const webGenerationPointerKey = (scope: WebGenerationScope) =>
  `vostrel:web-generation:v1:${JSON.stringify(WebGenerationScope.parse(scope))}`;

/** Null also when the storage can't be read: no screen may fail because of it. */
export function readWebGenerationPointer(
  storage: Storage,
  scope: WebGenerationScope,
  now = Date.now(),
): WebGenerationPointer | null {
  try {
    const key = webGenerationPointerKey(scope);
    const text = storage.getItem(key);
    if (text === null || text.length > longestText) return null;
    const pointer = WebGenerationPointer.parse(JSON.parse(text));
    if (webGenerationPointerKey(pointer.scope) !== key) return null;
    const age = now - Date.parse(pointer.createdAt);
    if (age >= -furthestAhead && age <= longestAge) return pointer;
    storage.removeItem(key);
    return null;
  } catch {
    return null;
  }
}

/** Answers whether the pointer was stored. */
export function writeWebGenerationPointer(storage: Storage, pointer: WebGenerationPointer): boolean {
  try {
    const valid = WebGenerationPointer.parse(pointer);
    storage.setItem(webGenerationPointerKey(valid.scope), JSON.stringify(valid));
    return true;
  } catch {
    return false;
  }
}

/** Leaves the pointer of a newer generation where it is. */
export function removeWebGenerationPointer(
  storage: Storage,
  scope: WebGenerationScope,
  idempotencyKey: string,
): void {
  if (readWebGenerationPointer(storage, scope)?.idempotencyKey !== idempotencyKey) return;
  try {
    storage.removeItem(webGenerationPointerKey(scope));
  } catch {
    // A pointer that stays is ignored once it is a day old.
  }
}

export const generationMatchesPointer = (job: WebScriptGeneration, pointer: WebGenerationPointer) =>
  job.projectId === pointer.scope.projectId &&
  job.testCaseId === pointer.scope.testCaseId &&
  job.environmentId === pointer.environmentId;
