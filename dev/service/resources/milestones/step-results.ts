/*
 * Shows and judges the single steps of a test. A judgement finds or creates the test record, makes
 * sure its steps have results, changes one of them and then derives the status of the whole record
 * from all its steps. The record is thus kept in line with its steps on each judgement.
 */
import { z } from 'zod';
import { having, Id } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { get, put, type Route } from '../../core/routes.ts';
import type { RecordStatus, StepResult, StepStatus, TestRecord } from '../../records/executions.ts';
import type { Records } from '../../records/records.ts';
import { shownSteps } from '../test-cases/test-case-views.ts';
import { addRecord, judge, mustBeChangeable } from './test-records.ts';

const Judgement = z.object({
  projectId: Id,
  testRunnerId: Id,
  testCaseId: Id,
  stepResultId: Id.optional(),
  /** Names a step that has no result yet. */
  testCaseStepId: Id.optional(),
  status: z.enum(['READY', 'PASSED', 'FAILED', 'BLOCKED', 'RETEST', 'SKIP']),
  expectedStatusVersion: z.int().min(0),
  testerId: Id,
});

const invalid = 'api.error.testRecord.stepInputInvalid';

export const stepResultRoutes: Route[] = [
  get(
    '/api/milestone-testcase-step-results',
    { right: 'read', query: z.object({ recordId: Id }), invalid },
    ({ project, query, db }) => {
      const record = db.testRecords.get(query.recordId, project);
      return db.stepResults.where({ recordId: record.id }).all();
    },
  ),

  put(
    '/api/milestone-testcase-step-results',
    { right: 'write', body: having(Judgement, ['stepResultId', 'testCaseStepId']), invalid },
    ({ project, body, db }) => {
      const { testRunnerId, testCaseId, status, testerId } = body;
      const known = db.testRecords.where({ projectId: project.id, testRunnerId, testCaseId }).first();
      // Without a record there can be no step result, so a given stepResultId must be wrong. This
      // is refused before a record is added.
      if (!known && body.stepResultId) refuse(400, invalid);
      const record = known ?? addRecord(db, project, { testRunnerId, testCaseId });
      mustBeChangeable(db, project, record, testerId);
      // A step can be named by its result or, before the client knows of one, by the step of the
      // test case. A test case without steps finds nothing and is refused.
      const result = resultsOf(db, record).find(
        ({ id, testCaseStepId }) => id === body.stepResultId || testCaseStepId === body.testCaseStepId,
      );
      if (!result) return refuse(400, invalid);
      // Results start at version 0 and gain 1 per judgement. A client that still sends 0 after
      // another's judgement gets 409 and doesn't overwrite it.
      if (result.statusVersion !== body.expectedStatusVersion) {
        refuse(409, 'api.error.testRecord.stepVersionConflict');
      }
      db.stepResults.change(result, { status, statusVersion: result.statusVersion + 1 });
      // The results are read again so that the status just saved counts.
      judge(db, record, { status: statusOf(resultsOf(db, record).map((step) => step.status)), testerId });
    },
  ),
];

/** The record's results; the first step that is judged gives every step one. */
export function resultsOf(db: Records, record: TestRecord): StepResult[] {
  const results = db.stepResults.where({ recordId: record.id }).all();
  if (results.length > 0) return results;
  // Texts and design picture are copied into the result, so later edits to the test case don't
  // alter what was tested.
  return shownSteps(db, { id: record.testCaseId }).map((step) =>
    db.stepResults.add({
      recordId: record.id,
      testCaseStepId: step.id,
      title: step.title,
      descriptionHTML: step.descriptionHTML,
      expectedResultHTML: step.expectedResultHTML,
      status: 'READY',
      statusVersion: 0,
      designTitleSnapshot: step.design?.title ?? null,
      designImageUrlSnapshot: step.design?.imageUrl ?? null,
      displayOrder: step.displayOrder,
    }),
  );
}

/**
 * One FAILED step decides. PASSED with SKIP gives SUCCESS, but SKIP alone, or no steps, gives
 * PENDING, as does a step still READY, BLOCKED or RETEST.
 */
export function statusOf(steps: StepStatus[]): RecordStatus {
  if (steps.includes('FAILED')) return 'FAIL';
  const isDone =
    steps.includes('PASSED') && steps.every((status) => status === 'PASSED' || status === 'SKIP');
  return isDone ? 'SUCCESS' : 'PENDING';
}
