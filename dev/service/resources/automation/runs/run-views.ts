/*
 * Builds the full view of a run from its own fields, the state of its last attempt, its scenario
 * version, its attempts with their events, and its reflections. The definition of the version, and
 * the fencing token and lease of each attempt, are left out.
 */
import type { Clock } from '../../../core/clock.ts';
import type { MobileRun, RunAttempt } from '../../../records/mobile-runs.ts';
import type { Records } from '../../../records/records.ts';
import { attemptsOf, lastAttempt } from './attempts.ts';

const mostEvents = 1000;

/** A run with everything that happened in it. Its state is that of the last attempt. */
export function shownRun(db: Records, clock: Clock, run: MobileRun) {
  const { status, verdict, updatedAt } = lastAttempt(db, clock, run);
  const version = db.scenarioVersions.find(run.scenarioVersionId);
  const { definition: _, definitionHash: __, ...scenarioVersion } = version ?? {};
  // The run is spread first so that the updatedAt of the last attempt wins; a retry must send that
  // value back.
  return {
    ...run,
    updatedAt,
    status,
    ...(verdict && { overallVerdict: verdict }),
    scenarioVersion,
    attempts: attemptsOf(db, clock, run).map((attempt) => shownAttempt(db, attempt)),
    reflections: db.reflections.where({ runId: run.id }).all(),
  };
}

function shownAttempt(db: Records, { fencingToken: _, leaseUntil: __, ...attempt }: RunAttempt) {
  return { ...attempt, events: db.stepEvents.where({ attemptId: attempt.id }).slice(0, mostEvents) };
}
