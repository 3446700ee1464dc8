/*
 * Shows what a run proves about a scenario version and records a person's review of it, which
 * chooses that version for repeating. The get route hands out the proof for an attempt, and the
 * post route builds it anew and accepts the review if hash and selection revision still agree.
 * Reviews are added and not overwritten, so their number per test case serves as the revision.
 */
import { z } from 'zod';
import { ASSERTION_ACTIONS } from '../../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import type { Clock } from '../../../core/clock.ts';
import { contentHash } from '../../../core/content-hash.ts';
import { Id } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { get, post, type Route } from '../../../core/routes.ts';
import type { ScenarioVersion } from '../../../records/mobile-runs.ts';
import type { Records } from '../../../records/records.ts';
import { attemptsOf } from '../runs/attempts.ts';
import { historyOf, isWholeRun } from './execution-history.ts';
import { chosenReview, obstacleOf } from './scenario-versions.ts';

const path = '/api/mobile-automation/scenarios/:scenarioVersionId/validation';
const conflict = 'api.error.mobileScenario.sourceChanged';

const Review = z.object({
  projectId: Id,
  attemptId: Id,
  expectedSelectionRevision: z.int().min(0),
  reviewHash: z.string(),
  confirmedIntent: z.literal(true),
});

/** Chooses the version that is repeated, once a person has looked at a run of it. */
export const validationRoutes: Route[] = [
  get(
    path,
    { right: 'read', query: z.object({ attemptId: Id.optional() }) },
    ({ project, params, query: { attemptId }, db, clock }) => {
      const version = db.scenarioVersions.get(params.scenarioVersionId, project);
      if (attemptId) return proofOf(db, clock, version, attemptId);
      const chosen = chosenReview(db, version.testCaseId);
      const isChosen = chosen?.scenarioVersionId === version.id;
      // An undefined reason means the version can be repeated. That takes a review that chose this
      // very version and no obstacle; a review of another version or none at all gives a reason of
      // its own.
      const reason = isChosen ? obstacleOf(db, version) : chosen ? 'OTHER_VERSION_SELECTED' : 'NOT_REVIEWED';
      return {
        history: historyOf(db, clock, version),
        repeatEligibility: {
          canRepeat: reason === undefined,
          reviewId: chosen?.id ?? null,
          selectionRevision: selectionRevision(db, version),
          reason: reason ?? null,
        },
      };
    },
  ),

  post(path, { right: 'write', body: Review }, ({ project, params, body, db, clock }) => {
    const version = db.scenarioVersions.get(params.scenarioVersionId, project);
    const { attemptId, reviewHash } = body;
    const place = { projectId: project.id, testCaseId: version.testCaseId, scenarioVersionId: version.id };
    const review = { ...place, attemptId, reviewHash };
    // The same review sent twice adds no second record, so the revision stays put. This comes
    // before the proof, whose hash would differ by now because the first review raised the
    // revision.
    if (db.scenarioReviews.where(review).first()) return { selected: false };
    const proof = proofOf(db, clock, version, attemptId);
    const isAsSeen =
      proof.reviewHash === reviewHash && proof.selectionRevision === body.expectedSelectionRevision;
    if (!isAsSeen) refuse(409, conflict);
    db.scenarioReviews.add(review);
    return { selected: true };
  }),
];

/** Moves whenever a version of the same test case is chosen. */
export function selectionRevision(db: Records, { testCaseId }: ScenarioVersion): number {
  // The first review takes this from 0 to 1. Inherited reviews count too, as they are stored in
  // the same records.
  return db.scenarioReviews.where({ testCaseId }).count();
}

/** What speaks for a version: a whole run of it for this purpose that came to a verdict. */
function proofOf(db: Records, clock: Clock, version: ScenarioVersion, attemptId: string) {
  const run = db.mobileRuns.find(db.runAttempts.find(attemptId)?.runId);
  // An unknown attempt ends here as well: it leads to no run, and undefined differs from the
  // version's id.
  if (run?.scenarioVersionId !== version.id) return refuse(404, 'api.error.notFound');
  const attempt = attemptsOf(db, clock, run).find(({ id }) => id === attemptId);
  // A failed verdict is proof too, since the review is about the scenario and not about the app
  // passing. An attempt that isn't found fails on its status.
  const isProof =
    run.purpose === 'VALIDATION' &&
    isWholeRun(run, version) &&
    attempt?.status === 'COMPLETED' &&
    attempt.verdict !== 'BLOCKED' &&
    attempt.sessionCleanupConfirmedAt !== null;
  if (!isProof || obstacleOf(db, version)) refuse(409, conflict);

  const commands = version.definition.steps.map(({ id }) => id);
  const events = db.stepEvents.where({ attemptId, stepId: commands });
  // Blocked assertions are left out here: 3 passed, 1 failed and 1 blocked give an assertionCount
  // of 4 and a blockedCount of 1.
  const assertions = events.where({ action: ASSERTION_ACTIONS, verdict: ['PASSED', 'FAILED'] });
  const facts = {
    scenarioVersionId: version.id,
    attemptId,
    selectionRevision: selectionRevision(db, version),
    versionNumber: version.versionNumber,
    attemptVerdict: attempt?.verdict,
    assertionCount: assertions.count(),
    blockedCount: events.where({ verdict: 'BLOCKED' }).count(),
  };
  // Definition hash and snapshot go into the hash without being shown, so a change in either makes
  // the review outdated.
  return {
    ...facts,
    reviewHash: contentHash([facts, version.definitionHash, version.sourceTestCaseSnapshot]),
  };
}
