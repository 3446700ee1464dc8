import { z } from 'zod';
import { TERMINAL_RUN_STATUSES } from '../mobile-runs/mobile-run-records.ts';

const RecordedAttempt = z.object({
  id: z.string(),
  attemptNumber: z.number(),
  status: z.string(),
  verdict: z.string().nullish(),
  deviceId: z.string().nullish(),
  completedAt: z.string().nullish(),
  /** Nothing of the attempt is left on its device. */
  sessionCleanupConfirmed: z.boolean(),
});
export type RecordedAttempt = z.infer<typeof RecordedAttempt>;

const RecordedRun = z.object({
  id: z.string(),
  /** Set when only one step was tried. */
  trialStepId: z.string().nullish(),
  createdAt: z.string(),
  /** VALIDATION, or anything else for a routine run. */
  purpose: z.string(),
  status: z.string(),
  overallVerdict: z.string().nullish(),
  /** It ran exactly what the version says. */
  definitionMatches: z.boolean(),
  attemptsHaveMore: z.boolean(),
  attempts: z.array(RecordedAttempt),
});
export type RecordedRun = z.infer<typeof RecordedRun>;

/** The last runs of one scenario version. */
export const ScenarioRunHistory = z.object({
  versionNumber: z.number().nullish(),
  /** The test case still reads as it did when the version was made. */
  sourceCurrent: z.boolean(),
  definitionValid: z.boolean(),
  baselineBuildFingerprint: z.string().nullish(),
  hasMore: z.boolean(),
  runs: z.array(RecordedRun),
});
export type ScenarioRunHistory = z.infer<typeof ScenarioRunHistory>;

export const isEnded = ({ status }: { status: string }): boolean => TERMINAL_RUN_STATUSES.includes(status);

/** Whether a run still goes on, so that there will be news of it. */
export const hasActiveRun = (history: ScenarioRunHistory | null | undefined): boolean =>
  history?.runs.some((run) => !isEnded(run)) ?? false;
