import { z } from 'zod';
import { HttpOrigin } from '../http-origin.ts';
import { printableText, ScopeId } from '../primitives.ts';

export const WorkerRunRef = z.strictObject({ projectId: ScopeId, runId: ScopeId });
export type WorkerRunRef = z.infer<typeof WorkerRunRef>;

const DisplayText = z.string().trim().min(1).max(500).regex(printableText);

/** What a mobile run tests, as the screens name it. */
export const MobileRunSummary = z.strictObject({
  ...WorkerRunRef.shape,
  testCaseId: ScopeId.nullable(),
  testCaseTitle: DisplayText.nullable(),
  appId: DisplayText.nullable(),
  appVersion: DisplayText.nullable(),
  scenarioVersion: z.int().positive().nullable(),
});
export type MobileRunSummary = z.infer<typeof MobileRunSummary>;

/** The run that the worker claimed last, with the account it belongs to. */
export const WorkerTask = z.strictObject({
  ...MobileRunSummary.shape,
  userId: ScopeId,
  serverUrl: HttpOrigin.max(2000),
});
export type WorkerTask = z.infer<typeof WorkerTask>;
