/*
 * Lists, judges, comments on and removes test records, each of which stands for one test case
 * under one test runner. One post does it all: it finds or creates the record, may add a memo and
 * may save a status or tester. The exported helpers let the judging of single steps follow the
 * same path: addRecord, then mustBeChangeable, then judge.
 */
import { z } from 'zod';
import { escapeMarkup } from '../../../common/markup.ts';
import { Id, Moment, Page } from '../../core/input.ts';
import { paged } from '../../core/paging.ts';
import { refuse } from '../../core/refusal.ts';
import { roleIn } from '../../core/rights.ts';
import { del, get, post, type Route } from '../../core/routes.ts';
import type { TestRecord } from '../../records/executions.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { shownPerson } from '../people.ts';
import { statusCounts } from './milestone-views.ts';
import { mustBeOpen } from './milestones.ts';

/**
 * Serves both as the query's shape and as the list of names of which a request must use at least
 * one.
 */
const container = { testRunnerId: Id, testPlanId: Id, milestoneId: Id, testCaseId: Id };

const Judgement = z.object({
  projectId: Id,
  testRunnerId: Id,
  testCaseId: Id,
  status: z.enum(['SUCCESS', 'FAIL', 'PENDING']).optional(),
  testerId: Id.nullable().optional(),
  expectedUpdatedAt: Moment.optional(),
  comment: z.string().trim().min(1).max(5000).optional(),
});

const invalid = 'api.error.testRecord.inputInvalid';

/** Clients know this refusal by its text. */
const statusDerived = '단계별 결과가 있는 테스트 기록의 전체 상태는 단계에서 자동 집계됩니다.';

export const testRecordRoutes: Route[] = [
  get(
    '/api/milestone-testcase-records',
    { right: 'read', query: Page.extend(z.object(container).partial().shape), invalid },
    ({ project, query: { page, size, ...wanted }, db }) => {
      if (!Object.keys(container).some((field) => field in wanted)) refuse(400, invalid);
      // The counts are taken from the whole selection, not just from the page shown.
      const records = db.testRecords.where({ projectId: project.id, ...wanted });
      return {
        ...paged(records, { page, size }, (found) => found.map((record) => shownRecord(db, record))),
        statusCounts: statusCounts(records),
      };
    },
  ),

  post(
    '/api/milestone-testcase-records',
    { right: 'write', body: Judgement, invalid },
    ({ project, user, body: { comment, expectedUpdatedAt, status, testerId, ...place }, db }) => {
      // What is left in place is the project, runner and test case, which together identify a
      // record.
      const known = db.testRecords.where(place).first();
      const isChange = status !== undefined || testerId !== undefined;
      // A known record needs its updatedAt only if status or tester change; a comment alone passes
      // without it. If no record is known, sending expectedUpdatedAt is a conflict, since the
      // client saw one that isn't there.
      if (known ? isChange : expectedUpdatedAt) {
        if (known?.updatedAt !== expectedUpdatedAt) refuse(409, 'api.error.execution.containerConflict');
      }
      const record = known ?? addRecord(db, project, place);
      mustBeChangeable(db, project, record, testerId);
      const isDerived = db.stepResults.where({ recordId: record.id }).count() > 0;
      // Once steps have results, a different status is refused unless a comment comes with it. A
      // status set that way lasts until the next judged step derives it again.
      if (isDerived && !comment && status !== undefined && status !== record.status) {
        refuse(409, 'api.error.testRecord.statusDerived', { message: statusDerived });
      }
      if (comment) {
        // Memos hold HTML while the comment is plain text, so it is escaped before it is wrapped.
        const contentHTML = `<p>${escapeMarkup(comment)}</p>`;
        db.memos.add({ recordId: record.id, authorId: user.id, contentHTML });
      }
      // A comment alone leaves the record itself unchanged.
      return shownRecord(db, isChange ? judge(db, record, { status, testerId }) : record);
    },
  ),

  get('/api/milestone-testcase-records/:recordId', { right: 'read' }, ({ project, params, db }) =>
    shownRecord(db, db.testRecords.get(params.recordId, project)),
  ),

  del('/api/milestone-testcase-records/:recordId', { right: 'write' }, ({ project, params, db }) => {
    const record = db.testRecords.get(params.recordId, project);
    mustBeChangeable(db, project, record);
    db.testRecords.remove(record);
  }),
];

export function addRecord(
  db: Records,
  project: Project,
  place: { testRunnerId: string; testCaseId: string },
) {
  // Milestone and plan are copied from the runner, not taken from the client, so the record can be
  // listed by them and can't contradict its runner.
  const { milestoneId, testPlanId } = db.testRunners.get(place.testRunnerId, project);
  const { id: testCaseId } = db.testCases.get(place.testCaseId, project);
  return db.testRecords.add({
    projectId: project.id,
    milestoneId,
    testPlanId,
    testRunnerId: place.testRunnerId,
    testCaseId,
    status: 'PENDING',
    statusVersion: 0,
    testerId: null,
  });
}

export function mustBeChangeable(
  db: Records,
  project: Project,
  record: TestRecord,
  testerId?: string | null,
): void {
  mustBeOpen(db, record.milestoneId, 'api.error.testRecord.milestoneCompleted');
  // A tester of null or undefined skips the check: clearing or keeping the tester needs no
  // membership.
  if (testerId && !roleIn(db, project, testerId)) refuse(400, 'api.error.testRecord.testerMustBeMember');
}

/** Saves how a test went and who says so. The version of the status moves with the status alone. */
export function judge(
  db: Records,
  record: TestRecord,
  { status = record.status, testerId = record.testerId }: Partial<Pick<TestRecord, 'status' | 'testerId'>>,
): TestRecord {
  // Undefined keeps the stored value, while a testerId of null clears it. From version 4, PENDING
  // to FAIL gives 5; a new tester alone leaves 4.
  const statusVersion = record.statusVersion + (status === record.status ? 0 : 1);
  return db.testRecords.change(record, { status, statusVersion, testerId });
}

/**
 * The test case is read as it is now and may be gone; testCase is then undefined and the record is
 * still shown. A test case without a section gets null.
 */
function shownRecord(db: Records, record: TestRecord) {
  const testCase = db.testCases.find(record.testCaseId);
  const section = db.testCaseSections.find(testCase?.testCaseSectionId);
  return {
    ...record,
    tester: shownPerson(db, record.testerId, 'name', 'email', 'profileImageUrl'),
    testCase: testCase && {
      id: testCase.id,
      title: testCase.title,
      caseNumber: testCase.caseNumber,
      labels: testCase.labels,
      priority: testCase.priority,
      testCaseSection: section ? { id: section.id, title: section.title } : null,
    },
  };
}
