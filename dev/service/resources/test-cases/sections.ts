/*
 * Handles the sections of the test case tree: listing, reading, adding and changing them, where a
 * change may also move a section below another parent. Adding and moving share placeIn, which
 * looks up the parent in the project and works out a place among its children. The route for
 * adding goes through addSection, which is exported for other callers as well.
 */
import { z } from 'zod';
import { having, Id, Moment, Page, Uuid } from '../../core/input.ts';
import { nextPlace } from '../../core/order.ts';
import { paged } from '../../core/paging.ts';
import { refuse } from '../../core/refusal.ts';
import { get, patch, post, type Route } from '../../core/routes.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { withDescendants } from './test-case-tree.ts';

/**
 * The parent is null for a section at the top of the tree.
 */
const Section = z.object({
  projectId: Id,
  title: z.string().trim().min(1).max(500),
  description: z.string().nullable(),
  parentSectionId: Id.nullable(),
});

const invalid = 'api.error.testCaseSection.inputInvalid';

export const sectionRoutes: Route[] = [
  get(
    '/api/testcasesections',
    { right: 'read', query: Page.extend({ search: z.string().optional() }) },
    ({ project, query, db }) =>
      paged(db.testCaseSections.where({ projectId: project.id }).containing(query.search, 'title'), query),
  ),

  post(
    '/api/testcasesections',
    {
      right: 'write',
      body: z.object({
        projectId: Id,
        title: Section.shape.title,
        parentSectionId: Id.nullable().default(null),
        idempotencyKey: Uuid.optional(),
      }),
      invalid,
      once: 'api.error.testCaseSection.idempotencyConflict',
    },
    ({ project, body: { title, parentSectionId }, db }) =>
      addSection(db, project, { title, description: null, parentSectionId }),
  ),

  get('/api/testcasesections/:sectionId', { right: 'read' }, ({ project, params, db }) =>
    db.testCaseSections.get(params.sectionId, project),
  ),

  patch(
    '/api/testcasesections/:sectionId',
    {
      right: 'write',
      body: having(Section.partial().extend({ projectId: Id, expectedUpdatedAt: Moment }), [
        'title',
        'description',
        'parentSectionId',
      ]),
      invalid,
    },
    ({ project, params, body: { expectedUpdatedAt, ...changes }, db }) => {
      // The expected time goes into the lookup, so it takes part before any of the changes below
      // are applied.
      const section = db.testCaseSections.get(params.sectionId, project, expectedUpdatedAt);
      const parent = changes.parentSectionId;
      // An absent parent and an unchanged one both leave the section at its place, so renaming it
      // does not send it to the end. Null is a real value here and moves the section to the top
      // level.
      if (parent === undefined || parent === section.parentSectionId) {
        return db.testCaseSections.change(section, changes);
      }
      // Moving a section below its own descendant would close a loop and cut the branch off from
      // the tree. With A above B, a request to put A under B ends here.
      if (parent && withDescendants(db, section.id).includes(parent)) refuse(400, invalid);
      // Place numbers count within one parent, so the old one means nothing among the new siblings
      // and is replaced.
      return db.testCaseSections.change(section, { ...changes, ...placeIn(db, project, parent) });
    },
  ),
];

export function addSection(
  db: Records,
  project: Project,
  fields: { title: string; description: string | null; parentSectionId: string | null },
) {
  // The computed place comes last; the fields accepted here have no order of their own.
  return db.testCaseSections.add({
    projectId: project.id,
    ...fields,
    ...placeIn(db, project, fields.parentSectionId),
  });
}

/**
 * Used for additions and moves alike, and only computes the place; the caller stores it. The
 * parent lookup runs first and is skipped for null, where the top-level sections are the siblings.
 */
function placeIn(db: Records, project: Project, parentSectionId: string | null) {
  if (parentSectionId) db.testCaseSections.get(parentSectionId, project);
  return { displayOrder: nextPlace(db.testCaseSections.where({ projectId: project.id, parentSectionId })) };
}
