/*
 * Passes the review of an earlier version on to another version of the same test case, if both
 * execute the same. The get route shows the proof with a hash over its facts, and the post route
 * takes that hash back with the selection revision to make sure nothing has moved since. Choosing
 * means adding a review record, which raises the selection revision for the test case.
 */
import { z } from 'zod';
import { contentHash } from '../../../core/content-hash.ts';
import { Id } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { get, post, type Route } from '../../../core/routes.ts';
import type { ScenarioVersion } from '../../../records/mobile-runs.ts';
import type { Project } from '../../../records/projects.ts';
import type { Records } from '../../../records/records.ts';
import { obstacleOf } from './scenario-versions.ts';
import { selectionRevision } from './validation.ts';

const path = '/api/mobile-automation/scenarios/:scenarioVersionId/validation-inheritance';
const conflict = 'api.error.mobileScenario.sourceChanged';

const Selection = z.object({
  projectId: Id,
  sourceReviewId: Id,
  reviewHash: z.string(),
  expectedSelectionRevision: z.int().min(0),
  confirmedIntent: z.literal(true),
});

/** Lets a version that does the very same on the same build take over the review of an earlier one. */
export const validationInheritanceRoutes: Route[] = [
  get(path, { right: 'read', query: z.object({ sourceReviewId: Id }) }, ({ project, params, query, db }) =>
    proofOf(db, project, params.scenarioVersionId, query.sourceReviewId),
  ),

  post(path, { right: 'write', body: Selection }, ({ project, params, body, db }) => {
    const { scenarioVersionId } = params;
    const { sourceReviewId, reviewHash } = body;
    const version = db.scenarioVersions.get(scenarioVersionId, project);
    // A repeated request has to be recognised before the proof is checked. If the first one
    // expected revision 2, its own review made it 3, and the same request would then be refused as
    // outdated.
    const known = db.scenarioReviews.where({ scenarioVersionId, sourceReviewId, reviewHash }).first();
    // The revision is read when reply is called, so after an added review it already includes that
    // review.
    const reply = (inheritanceId: string, selected: boolean) => ({
      inheritanceId,
      scenarioVersionId,
      selectionRevision: selectionRevision(db, version),
      selected,
      replayed: !selected,
    });
    if (known) return reply(known.id, false);
    const proof = proofOf(db, project, scenarioVersionId, sourceReviewId);
    const isAsSeen =
      proof.reviewHash === reviewHash && proof.selectionRevision === body.expectedSelectionRevision;
    if (!isAsSeen) refuse(409, conflict);
    const { testCaseId } = version;
    const { attemptId } = proof;
    // The new review belongs to this version but points to the attempt that was run with the
    // earlier one.
    const review = { projectId: project.id, testCaseId, scenarioVersionId, attemptId, reviewHash };
    return reply(db.scenarioReviews.add({ ...review, sourceReviewId }).id, true);
  }),
];

function proofOf(db: Records, project: Project, scenarioVersionId: string, sourceReviewId: string) {
  const version = db.scenarioVersions.get(scenarioVersionId, project);
  const review = db.scenarioReviews.find(sourceReviewId);
  const source = db.scenarioVersions.find(review?.scenarioVersionId);
  const attempt = db.runAttempts.find(review?.attemptId);
  // The version was looked up within the project, the review was not; the shared test case is what
  // ties the two together.
  if (!review || !source || !attempt || source.testCaseId !== version.testCaseId) {
    return refuse(404, 'api.error.notFound');
  }
  const baselineBuildFingerprint = version.definition.expectedAppBuild?.fingerprint;
  const executionHash = executionHashOf(version);
  const sourceExecutionHash = executionHashOf(source);
  // A version can't inherit from itself, although its hash would match.
  const isSame = executionHash === sourceExecutionHash && source.id !== version.id;
  if (!baselineBuildFingerprint || !isSame || obstacleOf(db, version)) return refuse(409, conflict);
  const facts = {
    selectionRevision: selectionRevision(db, version),
    sourceReviewId,
    sourceScenarioVersionId: source.id,
    sourceVersionNumber: source.versionNumber,
    scenarioVersionId,
    versionNumber: version.versionNumber,
    runId: attempt.runId,
    attemptId: attempt.id,
    attemptVerdict: attempt.verdict,
    deviceId: attempt.deviceId,
    baselineBuildFingerprint,
    executionHash,
    sourceExecutionHash,
    sourceHash: contentHash(version.sourceTestCaseSnapshot),
    definitionHash: version.definitionHash,
  };
  // The hash covers all the facts, so adding or renaming one makes hashes that were handed out
  // before fail the comparison in the post route.
  return { ...facts, reviewHash: contentHash(facts) };
}

/** The same for versions that do the same, whatever their commands are called. */
function executionHashOf({ definition: { steps, ...definition } }: ScenarioVersion): string {
  // Leaves out the command's id and the test case step it serves, while the order of commands and
  // the rest of the definition still count. The same tap as command-1 or command-4 hashes alike;
  // two taps swapped do not.
  return contentHash([definition, steps.map(({ id: _, tcStepId: __, ...command }) => command)]);
}
