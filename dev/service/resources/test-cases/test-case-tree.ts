/*
 * Deletes and reorders test cases and sections. Each route first hands the version sent by the
 * client to db.versions.expect, so a decision based on an older tree is dealt with before anything
 * is read or written. Deletions then look for test records under what would go, while moves
 * collect the siblings and let insertBetween and putInOrder settle the new order.
 */
import { z } from 'zod';
import { Id } from '../../core/input.ts';
import { insertBetween, putInOrder } from '../../core/order.ts';
import { refuse } from '../../core/refusal.ts';
import { del, post, type Route } from '../../core/routes.ts';
import type { Records } from '../../records/records.ts';

/** A deletion may be based on the tree's own snapshot or on the one of the whole mapping. */
const Deletion = z.object({
  projectId: Id,
  expectedVersion: z.string(),
  versionScope: z.literal('mapping').optional(),
});

/**
 * Both neighbours must be sent, though either may be null; leaving one out makes the input
 * invalid.
 */
const Move = z.object({
  projectId: Id,
  movedId: Id,
  beforeId: Id.nullable(),
  afterId: Id.nullable(),
  expectedVersion: z.string(),
});

const sectionInvalid = 'api.error.testCaseSection.inputInvalid';
const testCaseInvalid = 'api.error.testCase.inputInvalid';

/** Sections and test cases change their places or go, based on the tree as the client last read it. */
export const testCaseTreeRoutes: Route[] = [
  del(
    '/api/testcases/:testCaseId',
    { right: 'write', query: Deletion, invalid: testCaseInvalid },
    ({ project, params, query, db }) => {
      db.versions.expect(project, query.versionScope ?? 'hierarchy', query.expectedVersion);
      const testCase = db.testCases.get(params.testCaseId, project);
      mustHaveNoRecords(db, [testCase.id]);
      db.testCases.remove(testCase);
    },
  ),

  post(
    '/api/testcases/reorder',
    {
      right: 'write',
      body: Move.extend({ targetSectionId: Id.nullable().optional() }),
      invalid: testCaseInvalid,
    },
    ({ project, body, db }) => {
      db.versions.expect(project, 'hierarchy', body.expectedVersion);
      const moved = db.testCases.get(body.movedId, project);
      // The default applies to undefined only. Leaving out targetSectionId keeps the test case in
      // its section, while null takes it out of any section.
      const { targetSectionId: testCaseSectionId = moved.testCaseSectionId } = body;
      if (testCaseSectionId) db.testCaseSections.get(testCaseSectionId, project);
      // Read before the section of the moved test case is changed, so on a move to another section
      // these are just the test cases already there.
      const siblings = db.testCases.where({ projectId: project.id, testCaseSectionId }).all();
      // The section is written first, because the order is then made with the record as it stands
      // in its new section.
      const placed =
        testCaseSectionId === moved.testCaseSectionId
          ? moved
          : db.testCases.change(moved, { testCaseSectionId });
      putInOrder(db.testCases, insertBetween(siblings, placed, body));
    },
  ),

  del(
    '/api/testcasesections/:sectionId',
    { right: 'write', query: Deletion, invalid: sectionInvalid },
    ({ project, params, query, db }) => {
      db.versions.expect(project, query.versionScope ?? 'hierarchy', query.expectedVersion);
      const section = db.testCaseSections.get(params.sectionId, project);
      // Test cases in nested sections count too: a single test record anywhere below the section
      // stops its deletion.
      const testCaseSectionId = withDescendants(db, section.id);
      mustHaveNoRecords(db, db.testCases.where({ testCaseSectionId }).values('id'));
      db.testCaseSections.remove(section);
    },
  ),

  post(
    '/api/testcasesections/reorder',
    { right: 'write', body: Move, invalid: sectionInvalid },
    ({ project, body, db }) => {
      db.versions.expect(project, 'hierarchy', body.expectedVersion);
      const moved = db.testCaseSections.get(body.movedId, project);
      // The parent comes from the stored section and not from the request, so this route changes
      // the order among siblings but never the parent.
      const { parentSectionId } = moved;
      const siblings = db.testCaseSections.where({ projectId: project.id, parentSectionId }).all();
      putInOrder(db.testCaseSections, insertBetween(siblings, moved, body));
    },
  ),
];

/**
 * Lists the section itself first and then what lies below it, depth first. If A holds B and C, and
 * B holds D, the result is A, B, D, C. It ends at sections without children, so parent links must
 * not form a circle.
 */
export function withDescendants(db: Records, sectionId: string): string[] {
  const children = db.testCaseSections.where({ parentSectionId: sectionId }).values('id');
  return [sectionId, ...children.flatMap((child) => withDescendants(db, child))];
}

/**
 * Takes the ids of all test cases that would go and refuses with 409 if even one test record
 * refers to them. It must run before the removal.
 */
function mustHaveNoRecords(db: Records, testCaseId: string[]): void {
  if (db.testRecords.where({ testCaseId }).count() > 0) refuse(409, 'api.error.testCase.hasExecutionRecords');
}
