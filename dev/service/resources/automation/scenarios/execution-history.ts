/*
 * Sums up how a scenario version has done on devices: whether its source and definition still
 * hold, and its runs with their attempts. Both lists are cut short, and each has a flag that says
 * whether more exist. Status and verdict of a run come from its last attempt.
 */
import type { Clock } from '../../../core/clock.ts';
import { contentHash } from '../../../core/content-hash.ts';
import type { MobileRun, ScenarioVersion } from '../../../records/mobile-runs.ts';
import type { Records } from '../../../records/records.ts';
import { attemptsOf, lastAttempt } from '../runs/attempts.ts';
import { isValid } from './scenario-versions.ts';
import { isCurrent } from './test-case-snapshot.ts';

const mostRuns = 10;
const mostAttempts = 5;

/** How a version did on devices so far, the newest run first. */
export function historyOf(db: Records, clock: Clock, version: ScenarioVersion) {
  const { id: scenarioVersionId, versionNumber, definition, sourceTestCaseSnapshot: source } = version;
  const runs = db.mobileRuns.where({ scenarioVersionId });
  const fingerprint = definition.expectedAppBuild?.fingerprint;
  // The count covers all runs of the version, so 11 runs give ten entries and a true hasMore.
  return {
    versionNumber,
    sourceCurrent: source !== null && isCurrent(db, source),
    definitionValid: isValid(definition),
    ...(fingerprint && { baselineBuildFingerprint: fingerprint }),
    hasMore: runs.count() > mostRuns,
    runs: runs.slice(0, mostRuns).map((run) => shownRun(db, clock, version, run)),
  };
}

/** Whether the run did exactly what the version says, and not a step of it alone. */
export function isWholeRun({ scenarioSnapshot }: MobileRun, { definitionHash }: ScenarioVersion): boolean {
  // Comparing hashes spares a comparison field by field; a snapshot that was cut to one step or
  // altered hashes differently.
  return contentHash(scenarioSnapshot) === definitionHash;
}

function shownRun(db: Records, clock: Clock, version: ScenarioVersion, run: MobileRun) {
  const { id, createdAt, purpose, trialStepId } = run;
  const { status, verdict = null } = lastAttempt(db, clock, run);
  const attempts = attemptsOf(db, clock, run);
  // A trial of a single step counts as matching without a comparison, since its snapshot need not
  // be the whole definition. The attempts are cut from the front: of seven, the last five remain.
  return {
    id,
    createdAt,
    purpose,
    ...(trialStepId && { trialStepId }),
    status,
    overallVerdict: verdict,
    definitionMatches: trialStepId !== undefined || isWholeRun(run, version),
    attemptsHaveMore: attempts.length > mostAttempts,
    attempts: attempts.slice(-mostAttempts).map((attempt) => ({
      id: attempt.id,
      attemptNumber: attempt.attemptNumber,
      status: attempt.status,
      verdict: attempt.verdict ?? null,
      deviceId: attempt.deviceId ?? null,
      completedAt: attempt.completedAt ?? null,
      sessionCleanupConfirmed: attempt.sessionCleanupConfirmedAt !== null,
    })),
  };
}
