/*
 * Lists, starts, shows, cancels and retries runs. A run holds no status that these routes change:
 * its state is read from the last attempt, so cancelling changes that attempt and retrying queues
 * another one. Starting and retrying both check the device and whether the version may run before
 * they store anything. Routes that name a run take the project from the run itself and check the
 * caller's right to it there.
 */
import { z } from 'zod';
import { Id, Moment, Uuid } from '../../../core/input.ts';
import { type RefusalKey, refuse } from '../../../core/refusal.ts';
import { projectFor, type Right } from '../../../core/rights.ts';
import { get, post, type Route } from '../../../core/routes.ts';
import type { MobileRun, RunAttempt, RunPurpose, ScenarioVersion } from '../../../records/mobile-runs.ts';
import type { User } from '../../../records/people.ts';
import type { Records } from '../../../records/records.ts';
import { chosenReview, obstacleOf } from '../scenarios/scenario-versions.ts';
import { isOver, lastAttempt } from './attempts.ts';
import { mustHaveTarget, ownDevice, queueAttempt, queueRun } from './queue-run.ts';
import { shownRun } from './run-views.ts';

const path = '/api/mobile-automation/runs';
const conflict = 'api.error.mobileRun.retryConflict';
const mostListed = 50;

const NewRun = z.object({
  projectId: Id,
  scenarioVersionId: Id,
  purpose: z.enum(['VALIDATION', 'REGRESSION']).default('REGRESSION'),
  targetDeviceId: Id,
  testRunnerId: Id.optional(),
  testCaseRecordId: Id.optional(),
  idempotencyKey: Uuid,
});

const Retry = z.object({
  expectedAttemptId: Id.nullable(),
  expectedUpdatedAt: Moment,
  targetDeviceId: Id,
  idempotencyKey: Uuid,
});

export const mobileRunRoutes: Route[] = [
  get(path, { right: 'read' }, ({ project, db, clock }) => {
    // The limit is applied before the last attempt is looked up, so at most 50 runs need that
    // lookup.
    const runs = db.mobileRuns.where({ projectId: project.id }).slice(0, mostListed);
    return runs.map((run) => ({ id: run.id, status: lastAttempt(db, clock, run).status }));
  }),

  post(
    path,
    { right: 'write', body: NewRun, once: conflict },
    ({ project, user, body: { idempotencyKey: _, ...wanted }, db, clock }) => {
      const version = db.scenarioVersions.get(wanted.scenarioVersionId, project);
      // The run carries the definition as its snapshot, which a retry reads again for the
      // platform.
      const { definition: scenarioSnapshot } = version;
      ownDevice(db, user, project, wanted.targetDeviceId, scenarioSnapshot.platform);
      const { testRunnerId, testCaseRecordId } = wanted;
      // Either id alone makes this a run for a runner, and a validation run may have neither.
      const isForRunner = Boolean(testRunnerId || testCaseRecordId);
      if (wanted.purpose === 'VALIDATION' && isForRunner) {
        refuse(400, 'api.error.mobileScenario.validationInput');
      }
      if (isForRunner) {
        const record = db.testRecords.get(testCaseRecordId ?? '', project);
        // The record has to belong to the named runner and to the test case that the version was
        // written for, or results could later go to the wrong place.
        const fits = record.testRunnerId === testRunnerId && record.testCaseId === version.testCaseId;
        if (!fits) refuse(404, 'api.error.testRecord.notFound');
      }
      const refusal = refusalOf(db, version, wanted.purpose);
      if (refusal) refuse(409, refusal);
      mustHaveTarget(project, scenarioSnapshot);
      // The checks above all come before this, so a refused request leaves neither a run nor an
      // attempt behind.
      return shownRun(db, clock, queueRun(db, user, { ...wanted, scenarioSnapshot }));
    },
  ),

  get(`${path}/:runId`, {}, ({ user, params, db, clock }) =>
    shownRun(db, clock, reachableRun(db, user, params.runId, 'read')),
  ),

  /** Ends what waits at once; whoever runs it is told with the next heartbeat. */
  post(`${path}/:runId/cancel`, {}, ({ user, params, db, clock }) => {
    const attempt = lastAttempt(db, clock, reachableRun(db, user, params.runId, 'write'));
    // Nothing has taken up a queued attempt, so it can end here. One under way is only asked to
    // stop, and one that is over is left as it is without a refusal.
    if (attempt.status === 'QUEUED') {
      db.runAttempts.change(attempt, { status: 'CANCELLED', completedAt: clock.iso() });
    } else if (!isOver(attempt)) {
      db.runAttempts.change(attempt, { status: 'CANCEL_REQUESTED' });
    }
  }),

  post(
    `${path}/:runId/retry`,
    { body: Retry, once: conflict },
    ({ user, params, body: { expectedAttemptId, expectedUpdatedAt, targetDeviceId }, db, clock }) => {
      const run = reachableRun(db, user, params.runId, 'write');
      const project = projectFor(db, user, run.projectId, 'write');
      const last = lastAttempt(db, clock, run);
      // The caller must have seen the latest attempt in its latest state; a change since then
      // means the retry was decided on old facts.
      const isAsRead = last.id === expectedAttemptId && last.updatedAt === expectedUpdatedAt;
      // An attempt that came to a device also needs its session cleanup confirmed, or a new
      // attempt could meet what the old one left behind.
      if (!isAsRead || !isOver(last) || !isClean(last)) refuse(409, conflict);
      const version = db.scenarioVersions.find(run.scenarioVersionId);
      // The trial of a single step needs no review or current source, but its version must still
      // exist.
      if (!version || (!run.trialStepId && refusalOf(db, version, run.purpose))) refuse(409, conflict);
      ownDevice(db, user, project, targetDeviceId, run.scenarioSnapshot.platform);
      // The run moves to the chosen device first, so that its target and the device of the new
      // attempt agree.
      const retried = db.mobileRuns.change(run, { targetDeviceId });
      const { id, status } = queueAttempt(db, user, retried, targetDeviceId, last);
      return { run: { status }, attempt: { id, status } };
    },
  ),
];

/**
 * An unknown id is refused first; after that the right is checked against the project of the run,
 * as the caller names none.
 */
export function reachableRun(db: Records, user: User, id: string, right: Right): MobileRun {
  const run = db.mobileRuns.find(id) ?? refuse(404, 'api.error.notFound');
  projectFor(db, user, run.projectId, right);
  return run;
}

/** Why a version may not be run for this purpose; nothing when it may. */
export function refusalOf(
  db: Records,
  version: ScenarioVersion,
  purpose: RunPurpose,
): RefusalKey | undefined {
  if (obstacleOf(db, version)) return 'api.error.mobileScenario.sourceChanged';
  // Only a regression run of protocol version 2 needs a chosen review; a validation run of the
  // same version passes without one.
  const needsReview = purpose === 'REGRESSION' && version.definition.protocolVersion === 2;
  const isChosen = chosenReview(db, version.testCaseId)?.scenarioVersionId === version.id;
  return needsReview && !isChosen ? 'api.error.mobileScenario.reviewRequired' : undefined;
}

/** Whether no session can be left: it was confirmed, or the attempt never came to a device. */
const isClean = ({ sessionCleanupConfirmedAt, deviceId }: RunAttempt) =>
  Boolean(sessionCleanupConfirmedAt) || !deviceId;
