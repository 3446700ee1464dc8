/*
 * Builds the report of a finished run from its stored outcome, its step rows and the script in its
 * snapshot. Reviews are tied to a hash of this report, so any change to its fields or values makes
 * hashes that clients hold outdated.
 */
import { WebReportErrorCode } from '../../../../../shared/contracts/web-runs/web-report-error-code.ts';
import { isTerminalWebRun } from '../../../../../shared/contracts/web-runs/web-run.ts';
import type { Clock } from '../../../core/clock.ts';
import type { Records } from '../../../records/records.ts';
import type { StoredWebRun, StoredWebStep } from '../../../records/web-automation.ts';
import { snapshotOf } from '../runs/create-run.ts';
import { asOf } from '../runs/run-state.ts';

function reportCode(code: string | null): string | null {
  // Codes that the report contract knows pass unchanged. Of the others, ASSERTION_MISMATCH becomes
  // ASSERTION_FAILED and the rest become EXECUTION_ERROR.
  if (code === null || WebReportErrorCode.safeParse(code).success) return code;
  return code === 'ASSERTION_MISMATCH' ? 'ASSERTION_FAILED' : 'EXECUTION_ERROR';
}

/** What a person judges; nothing while the run goes on. */
export function reportOf(db: Records, clock: Clock, stored: StoredWebRun) {
  // A run whose lease ran out counts as over here even if its row still says RUNNING. Its
  // completion time is then the lease's end, not the present moment, so repeated reports hash
  // alike.
  const run = asOf(clock, stored);
  if (!isTerminalWebRun(run.status)) return null;
  const { script, captureEvidence } = snapshotOf(db, run);
  const actions = new Map(script.definition.steps.map(({ id, action }) => [id, action]));
  const shown = ({ id, sourceStepId, scriptStepId, sequence, status, verdict, errorCode }: StoredWebStep) => {
    const action = actions.get(scriptStepId) ?? 'finish';
    const hasExpectation = action.startsWith('assert');
    const outcome = { status, verdict, errorCode: reportCode(errorCode) };
    return { id, sourceStepId, scriptStepId, sequence, action, hasExpectation, ...outcome };
  };
  // The schema version depends on whether captureEvidence was given at all: false still gives
  // version 2.
  return {
    ...(captureEvidence === undefined ? { schemaVersion: 1 } : { schemaVersion: 2, captureEvidence }),
    runId: run.id,
    projectId: run.projectId,
    scriptVersion: run.scriptVersion,
    inputHash: run.inputHash,
    status: run.status,
    verdict: run.verdict,
    errorCode: reportCode(run.errorCode),
    completedAt: run.completedAt,
    steps: db.webSteps.where({ runId: run.id }).all().map(shown),
  };
}
export type RunReport = NonNullable<ReturnType<typeof reportOf>>;
