/*
 * Serves the review of a finished run in three steps: look at it, decide on it, apply its result
 * to the test record. The read route hands out hashes and versions, and the two writing routes
 * demand them back, so nobody decides on or applies something that has changed since he saw it.
 * Each writing route computes the preview anew and refuses with 409 if it no longer allows the
 * step. Decisions are added as further versions, and an application keeps the record's state
 * before and after.
 */
import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import { Sha256Hex } from '../../../../../shared/contracts/primitives.ts';
import { contentHash } from '../../../core/content-hash.ts';
import { Id, Uuid } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { get, post, type Route } from '../../../core/routes.ts';
import type { Records } from '../../../records/records.ts';
import type { WebApplication, WebReview } from '../../../records/web-automation.ts';
import { resultsOf, statusOf } from '../../milestones/step-results.ts';
import { judge } from '../../milestones/test-records.ts';
import { shownPerson } from '../../people.ts';
import { shownRun } from '../runs/run-views.ts';
import { previewOf, recordState } from './apply-preview.ts';
import { lastReview, reviewState } from './review-state.ts';

const path = '/api/projects/:projectId/automation-runs/:runId';
const conflict = 'api.error.webRun.conflict';
const pageSize = 20;

const Version = z.int().min(0);

/**
 * Strict, so unknown keys are refused. The comment is trimmed before its length is checked, and a
 * blank one is stored as null.
 */
const Decision = z.strictObject({
  idempotencyKey: Uuid,
  expectedReviewVersion: Version,
  expectedReportHash: Sha256Hex,
  status: z.enum(['APPROVED', 'REJECTED']),
  comment: z.string().trim().max(2000).default(''),
});

/**
 * Carries everything the caller saw: review version, preview hash, record version and the version
 * of each step result. At least one step has to be selected.
 */
const Application = z.strictObject({
  idempotencyKey: Uuid,
  expectedReviewVersion: Version,
  expectedPreviewHash: Sha256Hex,
  expectedRecordVersion: Version,
  expectedStepVersions: z.array(z.strictObject({ id: Id, statusVersion: Version })).max(500),
  selectedStepIds: z.array(Id).min(1).max(500),
});

/** A person judges what a run found, and then takes over what belongs into the test record. */
export const webReviewRoutes: Route[] = [
  get(
    `${path}/review`,
    {
      right: 'read',
      query: z.object({ beforeReviewVersion: z.coerce.number<string>().int().min(1).optional() }),
    },
    ({ project, user, params, query: { beforeReviewVersion = Number.POSITIVE_INFINITY }, db, clock }) => {
      // Without beforeReviewVersion the bound is infinity, so every version lies below it and the
      // first page comes out.
      const run = db.webRuns.get(params.runId, project);
      const { report, ...preview } = previewOf(db, clock, project, user, run);
      const all = db.webReviews.where({ runId: run.id }).all();
      // Paging needs the decisions newest first. With 25 older ones, 20 are shown and the version
      // of the 20th becomes the next bound; with 20 or fewer the bound is null.
      const older = all.filter(({ version }) => version < beforeReviewVersion);
      const decisions = older.slice(0, pageSize);
      const application = db.webApplications.where({ runId: run.id }).first();
      return {
        run: shownRun(db, clock, run),
        report,
        reportHash: report && contentHash(report),
        ...reviewState(db, run),
        ...preview,
        decisions: decisions.map((decision) => shownReview(db, decision)),
        nextBeforeReviewVersion: older.length > pageSize ? decisions.at(-1)?.version : null,
        application: application ? shownApplication(db, application) : null,
      };
    },
  ),

  post(
    `${path}/review`,
    { right: 'write', body: Decision, once: conflict },
    ({ project, user, params, body, db, clock }) => {
      const run = db.webRuns.get(params.runId, project);
      const { report, canReview } = previewOf(db, clock, project, user, run);
      const { reviewVersion } = reviewState(db, run);
      // The hash binds the decision to the very report that was read. A computer that tells its
      // end late can still change the report, and then the decision is refused.
      const isAsSeen =
        reviewVersion === body.expectedReviewVersion && contentHash(report) === body.expectedReportHash;
      if (!canReview || !isAsSeen) refuse(409, conflict);
      // Adds a row instead of changing the last one, so earlier decisions stay readable: after
      // version 2 comes version 3.
      const decision = db.webReviews.add({
        runId: run.id,
        version: reviewVersion + 1,
        status: body.status,
        reportHash: body.expectedReportHash,
        actorId: user.id,
        comment: body.comment || null,
      });
      return { decision: shownReview(db, decision), replayed: false };
    },
  ),

  post(
    `${path}/apply-result`,
    { right: 'write', body: Application, once: conflict },
    ({ project, user, params, body, db, clock }) => {
      const run = db.webRuns.get(params.runId, project);
      const { canApply, previewHash, proposals } = previewOf(db, clock, project, user, run);
      const record = db.testRecords.find(run.recordId);
      const review = lastReview(db, run);
      // The checks for record and review also narrow the types for the code below; canApply
      // already rules out a removed record and a pending review.
      if (!canApply || !record || !review) return refuse(409, conflict);
      // Has to be taken before the step results change below, since it is stored as the state from
      // before the application.
      const before = recordState(db, record);
      const { selectedStepIds } = body;
      // Compares the live state with what the caller saw. The step versions are compared as maps,
      // so the order in which the client lists them does not matter.
      const isAsSeen =
        review.version === body.expectedReviewVersion &&
        previewHash === body.expectedPreviewHash &&
        record.statusVersion === body.expectedRecordVersion &&
        isDeepStrictEqual(versionsOf(before.steps), versionsOf(body.expectedStepVersions));
      if (!isAsSeen) refuse(409, conflict);

      // Keeps just the selected steps that have a proposed status; a step whose proposal is null
      // drops out.
      const chosen = new Map(
        proposals.flatMap(({ sourceStepId, status }) =>
          status && selectedStepIds.includes(sourceStepId) ? [[sourceStepId, status]] : [],
        ),
      );
      // Catches unknown steps, steps without a proposal and duplicates at once: selecting the same
      // step twice gives a map of size 1 against a length of 2, and the request is refused before
      // anything is written.
      if (chosen.size !== selectedStepIds.length) refuse(400, 'api.error.validation');
      for (const result of resultsOf(db, record)) {
        const status = chosen.get(result.testCaseStepId ?? '');
        // A result that already has the proposed status keeps its version, so only real changes
        // are counted.
        if (!status || status === result.status) continue;
        db.stepResults.change(result, { status, statusVersion: result.statusVersion + 1 });
      }
      // Reads the results again, because the overall status has to include the changes just made
      // as well as the steps that were not selected.
      const status = statusOf(resultsOf(db, record).map((step) => step.status));
      const after = recordState(db, judge(db, record, { status, testerId: user.id }));
      // This row also closes the run for good: from now on the preview reports ALREADY_APPLIED and
      // allows neither a review nor another application.
      const application = db.webApplications.add({
        runId: run.id,
        recordId: record.id,
        reviewId: review.id,
        reviewVersion: review.version,
        actorId: user.id,
        selectedStepIds,
        before,
        after,
      });
      return { application: shownApplication(db, application), replayed: false };
    },
  ),
];

/**
 * Reduces steps to id and version, so that stored and expected steps compare equal whatever other
 * fields they have.
 */
const versionsOf = (steps: { id: string; statusVersion: number }[]) =>
  new Map(steps.map(({ id, statusVersion }) => [id, statusVersion]));

function shownReview(db: Records, review: WebReview) {
  const { id, version, status, reportHash, actorId, comment, createdAt } = review;
  const actor = shownPerson(db, actorId, 'id', 'name');
  return { id, version, status, reportHash, actor, comment, createdAt };
}

/**
 * Replaces the actor's id with a displayable person and leaves updatedAt out of the answer.
 */
function shownApplication(db: Records, { actorId, updatedAt: _, ...application }: WebApplication) {
  return { ...application, actor: shownPerson(db, actorId, 'id', 'name') };
}
