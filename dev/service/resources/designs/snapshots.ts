/*
 * Lists, takes and shows snapshots of a project's designs. A client that takes one sends back what
 * it had on screen, and the handler compares this with the present state in a fixed order:
 * workspace revision, set of designs, then their images. Only after that is the snapshot made. The
 * detail routes answer from the designs and test cases held in the snapshot row, and list,
 * creation and detail share one summary so that their answers have the same base shape.
 */
import { z } from 'zod';
import { Id, Page, Uuid } from '../../core/input.ts';
import { paged } from '../../core/paging.ts';
import { refuse } from '../../core/refusal.ts';
import { get, post, type Route } from '../../core/routes.ts';
import type { Snapshot } from '../../records/archives.ts';
import type { Records } from '../../records/records.ts';
import { shownPerson } from '../people.ts';
import { filteredDesigns } from './design-filter.ts';
import { takeSnapshot } from './snapshot-content.ts';

const path = '/api/projects/:projectId/snapshots';

/**
 * The title is trimmed before its length is checked, so blanks alone are refused. Images are
 * nullable because a design may have none.
 */
const Scope = z.object({
  title: z.string().trim().min(1).max(200),
  expectedWorkspaceRevision: z.string(),
  visibleDesignIds: z.array(Id),
  expectedDesignImages: z.array(
    z.object({ id: Id, imageKey: z.string().nullable(), imageUrl: z.string().nullable() }),
  ),
  filter: z.object({ tagIds: z.array(Id).max(20), tagMatch: z.literal('ANY'), search: z.string() }),
  idempotencyKey: Uuid,
});

export const snapshotRoutes: Route[] = [
  get(path, { right: 'read', query: Page }, ({ project, query, db }) =>
    paged(db.snapshots.where({ projectId: project.id }), query, (found) =>
      found.map((snapshot) => summary(db, snapshot)),
    ),
  ),

  post(
    path,
    {
      right: 'write',
      body: Scope,
      invalid: 'api.error.snapshot.inputInvalid',
      once: 'api.error.snapshot.idempotencyConflict',
    },
    ({ project, user, body, db }) => {
      const conflict = 'api.error.snapshot.versionConflict';
      db.versions.expect(project, 'workspace', body.expectedWorkspaceRevision, conflict);
      const designs = filteredDesigns(db, project, body.filter);
      // Must stand before the comparison: an empty selection and an empty visibleDesignIds would
      // count as the same set and lead to a snapshot without designs.
      if (designs.length === 0) refuse(400, 'api.error.snapshot.noDesigns');
      if (
        !sameSet(
          designs.map(({ id }) => id),
          body.visibleDesignIds,
        )
      ) {
        refuse(409, 'api.error.snapshot.scopeChanged');
      }
      // Turns a design into one string, such as ["d1",null,null], because a Set compares objects
      // by identity. Both sides go through this function, so field order and nulls are written
      // alike.
      const image = (design: { id: string; imageKey: string | null; imageUrl: string | null }) =>
        JSON.stringify([design.id, design.imageKey, design.imageUrl]);
      // The ids are known to agree here, so a difference means that a picture was changed, added
      // or taken away.
      if (!sameSet(designs.map(image), body.expectedDesignImages.map(image))) {
        refuse(409, 'api.error.snapshot.imagesChanged');
      }
      const tags = db.tags.where({ id: body.filter.tagIds }).all();
      return summary(db, takeSnapshot(db, project, user, body.title, designs, tags));
    },
  ),

  get(`${path}/:snapshotId`, { right: 'read' }, ({ project, params, db }) => {
    const snapshot = db.snapshots.get(params.snapshotId, project);
    // A test case without a status gets undefined in place of null, and JSON leaves such a field
    // out.
    return {
      ...summary(db, snapshot),
      schemaVersion: 4,
      scope: { filterTags: snapshot.filterTags },
      testCases: snapshot.testCases.map(({ id, title, sectionTitle, status }) => ({
        id,
        title,
        sectionTitle,
        status: status ?? undefined,
      })),
    };
  }),

  get(`${path}/:snapshotId/designs/:designId`, { right: 'read' }, ({ project, params, db }) => {
    const { id, version, title, createdAt, ...snapshot } = db.snapshots.get(params.snapshotId, project);
    const design = snapshot.designs.find((one) => one.id === params.designId);
    if (!design) return refuse(404, 'api.error.snapshot.notFound');
    // The rules move to the top level of the answer; testCaseIds only serve to pick the test
    // cases, which keep the snapshot's order.
    const { rules, testCaseIds, ...shown } = design;
    const testCases = snapshot.testCases.filter((testCase) => testCaseIds.includes(testCase.id));
    return { snapshot: { id, version, title, createdAt }, design: shown, rules, testCases };
  }),

  get(`${path}/:snapshotId/test-cases/:testCaseId`, { right: 'read' }, ({ project, params, db }) => {
    const { version, title, createdAt, testCases } = db.snapshots.get(params.snapshotId, project);
    const testCase = testCases.find(({ id }) => id === params.testCaseId);
    return testCase
      ? { snapshot: { version, title, createdAt }, testCase }
      : refuse(404, 'api.error.snapshot.notFound');
  }),
];

/**
 * isLatest compares the id with the first row of the project's selection, so it depends on that
 * selection starting with the newest. displayOrder is the index in the stored list, from 0.
 */
function summary(db: Records, snapshot: Snapshot) {
  const { id, version, title, createdAt, createdById, designs, connections, testCases } = snapshot;
  return {
    id,
    version,
    isLatest: db.snapshots.where({ projectId: snapshot.projectId }).first()?.id === id,
    title,
    createdAt,
    createdBy: shownPerson(db, createdById, 'name'),
    designCount: designs.length,
    testCaseCount: testCases.length,
    diagram: {
      designs: designs.map(({ id, title, imageUrl }, displayOrder) => ({
        id,
        title,
        imageUrl,
        displayOrder,
      })),
      connections,
    },
  };
}

/**
 * Order and repeats don't count: a, b, a equals b, a, as both sets have size 2. Without the size
 * check, a, b would equal a alone.
 */
function sameSet(some: string[], others: string[]): boolean {
  const set = new Set(some);
  return set.size === new Set(others).size && others.every((other) => set.has(other));
}
