/*
 * Handles test cases from listing to deletion, including their order within a section. Input is
 * checked by schemas that share one set of writable fields, and the handlers then work on the
 * project's own rows. Creating, moving and reordering all look up a target section in the project
 * before they write. Edits carry the expected update time, while deletion and reordering carry the
 * version of the tree they are based on.
 */
import { z } from 'zod';
import { Id, Moment, Page, Uuid } from '../core/input.ts';
import { insertBetween, nextPlace, putInOrder } from '../core/order.ts';
import { paged } from '../core/paging.ts';
import { refuse } from '../core/refusal.ts';
import { del, get, patch, post, type Route } from '../core/routes.ts';
import type { New } from '../core/table.ts';
import type { Project } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import type { TestCase } from '../records/test-cases.ts';
import { shownMilestones } from './milestone-views.ts';
import { StepInput, setSteps } from './test-case-steps.ts';
import { shownTestCases, testCaseDetail } from './test-case-views.ts';

/**
 * Null is allowed and differs from a field left out, which a change leaves as it was.
 */
const text = (length: number) => z.string().max(length).nullable();
const Platform = z.enum(['WEB', 'IOS', 'ANDROID', 'API', 'DESKTOP', 'OTHER']);

const Writable = z.object({
  title: z.string().trim().min(1).max(500),
  testCaseSectionId: Id.nullable(),
  description: text(10_000),
  type: text(100),
  priority: text(50),
  status: text(50),
  version: text(100),
  platform: z.array(Platform).max(6),
  labels: z.array(z.string().min(1).max(100)).max(50),
  references: text(10_000),
  preconditions: text(10_000),
  displayOrder: z.number(),
  steps: z.array(StepInput).max(500),
});

const NewTestCase = Writable.partial()
  .required({ title: true })
  .extend({ projectId: Id, idempotencyKey: Uuid.optional() });

/**
 * Every field is optional except the project and the update time that the edit is based on.
 */
const Changes = Writable.partial().extend({ projectId: Id, expectedUpdatedAt: Moment });

/** What a deletion in the tree is based on: the tree's own snapshot or the one of the whole mapping. */
export const TreeVersion = z.object({
  projectId: Id,
  expectedVersion: z.string(),
  versionScope: z.literal('mapping').optional(),
});

const invalid = 'api.error.testCase.inputInvalid';
const tooLarge = 'api.error.testCase.payloadTooLarge';

export const testCaseRoutes: Route[] = [
  get(
    '/api/testcases',
    {
      right: 'read',
      query: Page.extend({
        search: z.string().optional(),
        sectionId: Id.optional(),
        excludeTestRunnerId: Id.optional(),
      }),
    },
    ({ project, query, db }) => {
      // Without a runner the filter is an empty list, so no record matches and nothing is
      // excluded. With one, the cases that already have a record in that runner are left out of
      // the result.
      const taken = db.testRecords.where({
        projectId: project.id,
        testRunnerId: query.excludeTestRunnerId ?? [],
      });
      const wanted = db.testCases
        .where({ projectId: project.id, testCaseSectionId: query.sectionId })
        .containing(query.search, 'title', 'description')
        .except('id', taken.values('testCaseId'));
      return paged(wanted, query, (testCases) => shownTestCases(db, testCases));
    },
  ),

  post(
    '/api/testcases',
    { right: 'write', body: NewTestCase, invalid, once: 'api.error.testCase.idempotencyConflict', tooLarge },
    ({ project, user, body: { steps = [], idempotencyKey: _, ...fields }, db }) => {
      // The steps are set after the case has been added, since they hang on it. The idempotency
      // key is taken out of the fields so that it does not end up in the record.
      const testCase = addTestCase(db, project, { ...fields, creatorId: user.id });
      setSteps(db, testCase, steps);
      return testCaseDetail(db, testCase);
    },
  ),

  get('/api/testcases/:testCaseId', { right: 'read' }, ({ project, params, db }) =>
    testCaseDetail(db, db.testCases.get(params.testCaseId, project)),
  ),

  patch(
    '/api/testcases/:testCaseId',
    { right: 'write', body: Changes, invalid, tooLarge },
    ({ project, params, body: { expectedUpdatedAt, steps, ...changes }, db }) => {
      const testCase = db.testCases.get(params.testCaseId, project, expectedUpdatedAt);
      const section = changes.testCaseSectionId;
      // An undefined section means that the client did not send one, while null moves the case out
      // of all sections. Sending the present section is no move and keeps the place.
      const moves = section !== undefined && section !== testCase.testCaseSectionId;
      const place = moves ? placeIn(db, project, section) : {};
      // Steps that are left out stay untouched, but an empty list counts as sent and is passed on.
      if (steps) setSteps(db, testCase, steps);
      // The changes come last, so a displayOrder sent by the client wins over the place computed
      // for the new section.
      return testCaseDetail(db, db.testCases.change(testCase, { ...place, ...changes }));
    },
  ),

  del(
    '/api/testcases/:testCaseId',
    { right: 'write', query: TreeVersion, invalid },
    ({ project, params, query, db }) => {
      // The client may have worked from the tree or from the mapping snapshot, and the version is
      // compared in that scope, with the tree as the default.
      db.versions.expect(project, query.versionScope ?? 'hierarchy', query.expectedVersion);
      const testCase = db.testCases.get(params.testCaseId, project);
      // This check has to come before the removal, as a case with test records must stay.
      mustHaveNoRecords(db, [testCase.id]);
      db.testCases.remove(testCase);
    },
  ),

  post(
    '/api/testcases/reorder',
    {
      right: 'write',
      body: z.object({
        projectId: Id,
        movedId: Id,
        beforeId: Id.nullable(),
        afterId: Id.nullable(),
        targetSectionId: Id.nullable().optional(),
        expectedVersion: z.string(),
      }),
      invalid,
    },
    ({ project, body, db }) => {
      db.versions.expect(project, 'hierarchy', body.expectedVersion);
      const moved = db.testCases.get(body.movedId, project);
      // The default applies only when the field is absent; an explicit null means the cases
      // without a section.
      const { targetSectionId: testCaseSectionId = moved.testCaseSectionId } = body;
      if (testCaseSectionId) db.testCaseSections.get(testCaseSectionId, project);
      // The siblings are read before the move. In a new section they do not contain the moved case
      // yet; within the same section they do.
      const siblings = db.testCases.where({ projectId: project.id, testCaseSectionId }).all();
      const placed =
        testCaseSectionId === moved.testCaseSectionId
          ? moved
          : db.testCases.change(moved, { testCaseSectionId });
      // The changed record is passed on, not the old one, when the section differs.
      putInOrder(db.testCases, insertBetween(siblings, placed, body));
    },
  ),

  get(
    '/api/testcases/:testCaseId/milestones',
    { right: 'read', query: Page },
    ({ project, params, query, db }) => {
      const testCase = db.testCases.get(params.testCaseId, project);
      // A case has no link to milestones of its own; they are found through its test records.
      const milestones = db.testRecords.where({ testCaseId: testCase.id }).values('milestoneId');
      return paged(db.milestones.where({ id: milestones }), query, (found) => shownMilestones(db, found));
    },
  ),
];

/** Adds a test case at the end of its section, with the project's next number. */
export function addTestCase(
  db: Records,
  project: Project,
  fields: Partial<New<TestCase>> & { title: string },
) {
  // The zero covers a project without cases, where Math.max would otherwise give -Infinity.
  // Numbers 1, 2 and 5 lead to 6, so gaps are not filled.
  const highest = Math.max(
    0,
    ...db.testCases.where({ projectId: project.id }).values('caseNumber').map(Number),
  );
  // The order of the spreads matters: empty defaults first, then the place at the end of the
  // section, then the caller's fields, which override both.
  return db.testCases.add({
    projectId: project.id,
    caseNumber: highest + 1,
    creatorId: null,
    description: null,
    type: null,
    priority: null,
    status: null,
    version: null,
    platform: [],
    labels: [],
    references: null,
    preconditions: null,
    testCaseSectionId: null,
    ...placeIn(db, project, fields.testCaseSectionId ?? null),
    ...fields,
  });
}

/**
 * Takes a list, and a single record for any of the cases is enough to refuse them all.
 */
export function mustHaveNoRecords(db: Records, testCaseId: string[]): void {
  if (db.testRecords.where({ testCaseId }).count() > 0) refuse(409, 'api.error.testCase.hasExecutionRecords');
}

/**
 * Null means the cases without a section, which have an order of their own; then there is no
 * section to look up.
 */
function placeIn(db: Records, project: Project, testCaseSectionId: string | null) {
  if (testCaseSectionId) db.testCaseSections.get(testCaseSectionId, project);
  return { displayOrder: nextPlace(db.testCases.where({ projectId: project.id, testCaseSectionId })) };
}
