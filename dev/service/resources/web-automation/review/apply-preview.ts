/*
 * Weighs a web run against the test record it was started for: which step statuses could be taken
 * over, whether that is allowed now, and the first reason if not. The run's frozen snapshot is the
 * yardstick, since live source and live results are both compared with it. The step verdicts come
 * from the run's report, which is null until the run is over, so an unfinished run proposes null
 * for each step. The review routes call this both to show the preview and again before they write,
 * so both go by the same conditions.
 */
import type { Clock } from '../../../core/clock.ts';
import { contentHash } from '../../../core/content-hash.ts';
import { mayWrite } from '../../../core/rights.ts';
import type { TestRecord } from '../../../records/executions.ts';
import type { User } from '../../../records/people.ts';
import type { Project } from '../../../records/projects.ts';
import type { Records } from '../../../records/records.ts';
import type { RecordState, StoredWebRun } from '../../../records/web-automation.ts';
import { snapshotOf } from '../runs/create-run.ts';
import { webSource } from '../web-source.ts';
import { reviewState } from './review-state.ts';
import { type RunReport, reportOf } from './run-report.ts';

/** What taking a run over would change, and what forbids it. */
export function previewOf(db: Records, clock: Clock, project: Project, user: User, run: StoredWebRun) {
  const report = reportOf(db, clock, run);
  const record = db.testRecords.find(run.recordId);
  const state = record && recordState(db, record);
  const { source, sourceHash, result } = snapshotOf(db, run);
  const proposals = source.testCase.steps.map(({ id, title, expectedResultHTML }) => {
    return { sourceStepId: id, title, expectedResultHTML, status: proposedStatus(report, id) };
  });

  // Asks for both: a run can be over while its cleanup is still unconfirmed, and then it cannot be
  // reviewed yet.
  const isSettled = report !== null && run.cleanupConfirmed;
  const isApplied = db.webApplications.where({ runId: run.id }).count() > 0;
  const isWriter = mayWrite(db, project, user);
  const { reviewStatus } = reviewState(db, run);
  // The order is the priority, because the first entry that holds becomes the blocking reason. A
  // run that still goes on, has no confirmed cleanup and has no review reports RUN_PENDING, not
  // REVIEW_REQUIRED. NO_EVALUATED_STEPS also holds for a test case without steps, as every() is
  // true for an empty list.
  const obstacles = {
    RUN_PENDING: !report,
    CLEANUP_PENDING: !run.cleanupConfirmed,
    READ_ONLY: !isWriter,
    ALREADY_APPLIED: isApplied,
    RECORD_REMOVED: !state,
    PLAN_COMPLETED: db.milestones.find(record?.milestoneId)?.status === 'DONE',
    SOURCE_CHANGED: hasChanged(db, source.testCase.id, sourceHash),
    RESULT_CHANGED: state && !isSameResult(state, result),
    NO_EVALUATED_STEPS: proposals.every(({ status }) => status === null),
    REJECTED: reviewStatus === 'REJECTED',
    REVIEW_REQUIRED: reviewStatus === 'PENDING',
  };
  const [blockingReason = null] = Object.entries(obstacles).flatMap(([reason, holds]) =>
    holds ? reason : [],
  );
  // The preview hash covers proposals and current record state together, so a change to either
  // makes an earlier preview stale.
  return {
    report,
    proposals,
    record: record && state ? { id: record.id, snapshot: state } : null,
    canReview: isSettled && isWriter && !isApplied,
    canApply: blockingReason === null,
    blockingReason,
    previewHash: state && report ? contentHash([proposals, state]) : null,
  };
}

/**
 * Builds fresh objects from single fields, so that a state taken before a change can be kept
 * beside one taken after it.
 */
export function recordState(db: Records, { id: recordId, status, statusVersion }: TestRecord): RecordState {
  const steps = db.stepResults.where({ recordId }).all();
  return {
    status,
    statusVersion,
    steps: steps.map(({ id, testCaseStepId, status, statusVersion }) => {
      return { id, testCaseStepId, status, statusVersion };
    }),
  };
}

/** Only what was expressly checked says anything about a step. */
function proposedStatus(report: RunReport | null, stepId: string): 'PASSED' | 'FAILED' | 'BLOCKED' | null {
  const checks = report?.steps.filter((step) => step.sourceStepId === stepId && step.hasExpectation) ?? [];
  const verdicts = checks.map(({ verdict }) => verdict);
  // The worst verdict wins, and a pass needs all checks of the step to have passed. PASSED and
  // BLOCKED give BLOCKED; PASSED and NOT_EVALUATED give null. The length test is needed because
  // every() would call a step without checks passed.
  if (verdicts.includes('FAILED')) return 'FAILED';
  if (verdicts.includes('BLOCKED')) return 'BLOCKED';
  return verdicts.length > 0 && verdicts.every((verdict) => verdict === 'PASSED') ? 'PASSED' : null;
}

function hasChanged(db: Records, testCaseId: string, sourceHash: string): boolean {
  const testCase = db.testCases.find(testCaseId);
  // Has to hash the source just as createRun's snapshot did, or unchanged test cases would count
  // as changed.
  return !testCase || contentHash(webSource(db, testCase)) !== sourceHash;
}

/** Results that appeared since the run began count as changed once somebody has judged one. */
function isSameResult(now: RecordState, before: Pick<RecordState, 'statusVersion' | 'steps'>): boolean {
  // A step result unknown to the snapshot is measured against version 0: a new one at 0 is no
  // change, one at 1 is.
  const versions = new Map(before.steps.map(({ id, statusVersion }) => [id, statusVersion]));
  return (
    now.statusVersion === before.statusVersion &&
    now.steps.every(({ id, statusVersion }) => statusVersion === (versions.get(id) ?? 0))
  );
}
