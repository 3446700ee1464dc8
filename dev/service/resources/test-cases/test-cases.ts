/*
 * Lists, creates, reads and changes test cases, and lists the milestones they were recorded under.
 * Input is checked by schemas derived from Writable, so limits hold for creation and changes
 * alike. Creation adds the record first and its steps second, because steps carry the id of their
 * test case. New and moved test cases get their place from placeIn, and answers are built by the
 * shared views after everything has been written.
 */
import { z } from 'zod';
import { Id, Moment, Page, Uuid } from '../../core/input.ts';
import { nextPlace } from '../../core/order.ts';
import { paged } from '../../core/paging.ts';
import { get, patch, post, type Route } from '../../core/routes.ts';
import type { New } from '../../core/table.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import type { TestCase } from '../../records/test-cases.ts';
import { shownMilestones } from '../milestones/milestone-views.ts';
import { StepInput, setSteps } from './test-case-steps.ts';
import { shownTestCases, testCaseDetail } from './test-case-views.ts';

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

/**
 * NewTestCase accepts these fields all together or not at all. A title and section with just a
 * description yields both true and false, a set of two, and is refused; null counts as sent.
 * displayOrder is left out of the comparison and may come with either form.
 */
const content = Object.keys(
  Writable.omit({ title: true, testCaseSectionId: true, displayOrder: true }).shape,
);

/** A title alone, or everything that the editor holds. */
const NewTestCase = Writable.partial()
  .required({ title: true, testCaseSectionId: true })
  .extend({ projectId: Id, idempotencyKey: Uuid.optional() })
  .refine((input) => new Set(content.map((field) => field in input)).size === 1);

/**
 * A field that is left out stays as it is, but expectedUpdatedAt must be sent, so that a change
 * names the state it is based on.
 */
const Changes = Writable.partial().extend({ projectId: Id, expectedUpdatedAt: Moment });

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
      // Without excludeTestRunnerId the filter is an empty list, meant to match no records and so
      // to exclude no test case.
      const taken = db.testRecords.where({
        projectId: project.id,
        testRunnerId: query.excludeTestRunnerId ?? [],
      });
      const wanted = db.testCases
        .where({ projectId: project.id, testCaseSectionId: query.sectionId })
        .containing(query.search, 'title', 'description')
        .except('id', taken.values('testCaseId'))
        .by('caseNumber');
      return paged(wanted, query, (testCases) => shownTestCases(db, testCases));
    },
  ),

  post(
    '/api/testcases',
    { right: 'write', body: NewTestCase, invalid, once: 'api.error.testCase.idempotencyConflict', tooLarge },
    ({ project, user, body: { steps = [], idempotencyKey: _, ...fields }, db }) => {
      // The idempotency key and the steps are taken out of the body beforehand, since neither is a
      // field of the test case record.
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
      // The expected time is passed along with the lookup, ahead of the first write, so that a
      // change based on an older state does not get half done.
      const testCase = db.testCases.get(params.testCaseId, project, expectedUpdatedAt);
      const section = changes.testCaseSectionId;
      // Undefined means that no section was sent, null that the test case leaves its section.
      // Sending the present section again is no move and keeps the place.
      const moves = section !== undefined && section !== testCase.testCaseSectionId;
      const place = moves ? placeIn(db, project, section) : {};
      // Leaving out the steps keeps them, whereas an empty list removes them all.
      if (steps) setSteps(db, testCase, steps);
      // The changes are spread last, so a displayOrder sent with a move wins over the place at the
      // end of the new section.
      return testCaseDetail(db, db.testCases.change(testCase, { ...place, ...changes }));
    },
  ),

  get(
    '/api/testcases/:testCaseId/milestones',
    { right: 'read', query: Page },
    ({ project, params, query, db }) => {
      const testCase = db.testCases.get(params.testCaseId, project);
      // A test case has no milestones of its own; they are found through its test records.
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
  // Later spreads win: the nulls and empty lists are defaults, then comes the place, then what the
  // caller gave. The number follows the highest in the project, so after 1, 2 and 7 comes 8 and
  // the gap stays.
  return db.testCases.add({
    projectId: project.id,
    caseNumber: db.testCases.where({ projectId: project.id }).highest('caseNumber') + 1,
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
 * The section is looked up just for the check that it belongs to the project; the result is not
 * used. With null, the place is counted among the project's test cases that have no section.
 */
function placeIn(db: Records, project: Project, testCaseSectionId: string | null) {
  if (testCaseSectionId) db.testCaseSections.get(testCaseSectionId, project);
  return { displayOrder: nextPlace(db.testCases.where({ projectId: project.id, testCaseSectionId })) };
}
