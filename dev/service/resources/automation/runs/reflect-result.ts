/*
 * Shows what an attempt would change in a test record, and applies it in a second request. The
 * first request hands out a preview with a review hash and the status versions it was built on.
 * The second builds the preview anew from the records as they are now and goes on only if all of
 * these still equal what the caller sends back. Only then are step results, the record, a memo and
 * the reflection written.
 */
import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import { escapeMarkup } from '../../../../common/markup.ts';
import type { Clock } from '../../../core/clock.ts';
import { contentHash } from '../../../core/content-hash.ts';
import { Id } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { mayWrite, projectFor } from '../../../core/rights.ts';
import { get, post, type Route } from '../../../core/routes.ts';
import type { StepStatus, TestRecord } from '../../../records/executions.ts';
import type { MobileRun, RunAttempt } from '../../../records/mobile-runs.ts';
import type { User } from '../../../records/people.ts';
import type { Records } from '../../../records/records.ts';
import { resultsOf, statusOf } from '../../milestones/step-results.ts';
import { judge, mustBeChangeable } from '../../milestones/test-records.ts';
import { shownSteps } from '../../test-cases/test-case-views.ts';
import { snapshotOf } from '../scenarios/test-case-snapshot.ts';
import { attemptsOf } from './attempts.ts';
import { reachableRun } from './runs.ts';

const path = '/api/mobile-automation/runs/:runId/reflect-result';
const stale = 'api.error.testRecord.stepVersionConflict';

const Target = z.object({ attemptId: Id, testRunnerId: Id, testCaseRecordId: Id });

/**
 * The versions can stay unknown because they are only compared with those of the fresh preview and
 * never stored.
 */
const Reflection = Target.extend({
  expectedReviewHash: z.string(),
  expectedRecordStatusVersion: z.unknown(),
  expectedStepStatusVersions: z.unknown(),
  memo: z.string().min(1).max(2000).optional(),
});

/** Takes what a phone found over into a runner's record, once a person has seen what that changes. */
export const reflectResultRoutes: Route[] = [
  get(path, { query: Target }, ({ user, params, query, db, clock }) => {
    const run = reachableRun(db, user, params.runId, 'read');
    return previewOf(db, clock, user, run, query).preview;
  }),

  post(path, { body: Reflection }, ({ user, params, body, db, clock }) => {
    const run = reachableRun(db, user, params.runId, 'write');
    // The body names the attempt and the record but no statuses; what gets written comes from this
    // fresh preview.
    const { preview, record } = previewOf(db, clock, user, run, body);
    // The canApply of the preview is not read here; this check and the write right asked for above
    // decide.
    mustBeChangeable(db, projectFor(db, user, run.projectId, 'write'), record);
    // The step versions are an object built anew for each request, so they need a comparison by
    // content; a plain === would fail every time.
    const isAsReviewed =
      preview.reviewHash === body.expectedReviewHash &&
      preview.expectedRecordStatusVersion === body.expectedRecordStatusVersion &&
      isDeepStrictEqual(preview.expectedStepStatusVersions, body.expectedStepStatusVersions);
    if (!isAsReviewed) refuse(409, stale);

    for (const result of resultsOf(db, record)) {
      // Results are paired with the preview by step id, not by position, and one without a partner
      // is left alone.
      const { newStatus: status } = preview.steps.find((step) => step.id === stepIdOf(result)) ?? {};
      // An unchanged step keeps its version: READY at version 0 that turns PASSED moves to 1,
      // while a step that was PASSED already stays where it is.
      if (status && status !== result.status) {
        db.stepResults.change(result, { status, statusVersion: result.statusVersion + 1 });
      }
    }
    // Both statuses were put into the preview before any write, so the reflection below still
    // knows the former one after the record is judged.
    const { previousStatus, newStatus } = preview;
    judge(db, record, { status: newStatus, testerId: user.id });
    if (body.memo) {
      // The memo comes in as plain text but is kept as HTML, so its markup has to be escaped
      // before it is wrapped.
      const contentHTML = `<p>${escapeMarkup(body.memo)}</p>`;
      db.memos.add({ recordId: record.id, authorId: user.id, contentHTML });
    }
    const reflection = { runId: run.id, attemptId: body.attemptId, actorId: user.id };
    const { id: reflectionId } = db.reflections.add({ ...reflection, previousStatus, newStatus });
    return { newStatus, reflectionId };
  }),
];

/**
 * Both requests go through here, which is what makes their hashes comparable. It writes nothing
 * itself and refuses when the attempt, runner and record do not belong together.
 */
function previewOf(
  db: Records,
  clock: Clock,
  user: User,
  run: MobileRun,
  { attemptId, testRunnerId, testCaseRecordId }: z.infer<typeof Target>,
) {
  const { projectId, id: runId } = run;
  const project = projectFor(db, user, projectId, 'read');
  const record = db.testRecords.get(testCaseRecordId, project);
  const attempt = attemptsOf(db, clock, run).find(({ id }) => id === attemptId);
  const version = db.scenarioVersions.find(run.scenarioVersionId);
  // Without a version the test case id has nothing to match, so this also covers a missing
  // version, and the code below may read its fields directly.
  const isRight = record.testRunnerId === testRunnerId && record.testCaseId === version?.testCaseId;
  if (!attempt || !isRight) return refuse(404, 'api.error.testRecord.notFound');
  const isJudged = attempt.verdict === 'PASSED' || attempt.verdict === 'FAILED';
  // A validation run, a trial of a single step and an attempt without a PASSED or FAILED verdict
  // prove nothing about the whole test case, so they end in a 409.
  const isProof = run.purpose === 'REGRESSION' && !run.trialStepId && isJudged;
  if (!isProof) refuse(409, 'api.error.mobileScenario.validationInput');

  // A step that no event speaks for keeps the status it has.
  const steps = stepsOf(db, record).map(({ id, title, status }) => ({
    id,
    title,
    previousStatus: status,
    newStatus: statusFrom(db, run, attempt, id) ?? status,
  }));
  // Everything in here goes into the review hash, so a new status version or an edit that alters
  // the current snapshot makes an earlier review stale.
  const changes = {
    previousStatus: record.status,
    newStatus: statusOf(steps.map((step) => step.newStatus)),
    expectedRecordStatusVersion: record.statusVersion,
    expectedStepStatusVersions: Object.fromEntries(
      stepsOf(db, record).map((step) => [step.id, step.version]),
    ),
    sourceTestCaseHash: contentHash(version.sourceTestCaseSnapshot),
    steps,
    originalSnapshot: version.sourceTestCaseSnapshot ?? undefined,
    currentSnapshot: snapshotOf(db, record.testCaseId),
  };
  const milestone = db.milestones.find(record.milestoneId);
  // The right to apply stays outside the hash, so a milestone that closes meanwhile does not alter
  // it.
  const preview = {
    projectId,
    runId,
    attemptId,
    testRunnerId,
    recordId: record.id,
    ...changes,
    reviewHash: contentHash([attemptId, record.id, changes]),
    canApply: mayWrite(db, project, user) && milestone?.status !== 'DONE',
  };
  return { preview, record };
}

/**
 * A result that is tied to no test case step goes by its own id, so it still has a key in the
 * version map.
 */
const stepIdOf = (result: { id: string; testCaseStepId: string | null }) =>
  result.testCaseStepId ?? result.id;

/** The record's steps as they stand; a record that nobody has judged yet has those of its test case. */
function stepsOf(db: Records, record: TestRecord) {
  const results = db.stepResults.where({ recordId: record.id }).all();
  if (results.length === 0) {
    const steps = shownSteps(db, { id: record.testCaseId });
    return steps.map(({ id, title }) => ({ id, title, status: 'READY' as StepStatus, version: 0 }));
  }
  return results.map((result) => {
    const { title, status, statusVersion: version } = result;
    return { id: stepIdOf(result), title, status, version };
  });
}

/** What the commands that carry out a step found; nothing when none does. */
function statusFrom(
  db: Records,
  { scenarioSnapshot }: MobileRun,
  { id: attemptId }: RunAttempt,
  tcStepId: string,
): StepStatus | undefined {
  // Several commands may carry out one test case step, so their events are judged together.
  const commands = scenarioSnapshot.steps.filter((step) => step.tcStepId === tcStepId).map(({ id }) => id);
  const verdicts = db.stepEvents.where({ attemptId, stepId: commands }).values('verdict');
  // The order of these checks sets the weight: PASSED, SKIPPED and FAILED together give FAILED,
  // while PASSED and SKIPPED give BLOCKED.
  if (verdicts.includes('FAILED')) return 'FAILED';
  if (verdicts.some((verdict) => verdict !== 'PASSED')) return 'BLOCKED';
  // With no events the check above finds nothing either, so the length tells a pass from silence.
  return verdicts.length > 0 ? 'PASSED' : undefined;
}
