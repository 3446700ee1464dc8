/*
 * Deletes many designs at once, or clears their images, after a preview of what the deletion
 * touches. The preview writes nothing and needs just the read right; it returns counts and the
 * graph version. Both writes go through one helper that checks two versions and finds the designs
 * before the first row is changed.
 */
import { z } from 'zod';
import { Id } from '../../core/input.ts';
import { del, post, type Route } from '../../core/routes.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';

const Chosen = z.object({ projectId: Id, designIds: z.array(Id).min(1) });

/** Both versions, so that nobody deletes more than was shown. */
const Confirmed = Chosen.extend({ expectedVersion: z.string(), expectedDesignGraphVersion: z.string() });

const invalid = 'api.error.design.inputInvalid';

export const designDeletionRoutes: Route[] = [
  post('/api/designs/bulk-delete', { right: 'read', body: Chosen, invalid }, ({ project, body, db }) => {
    const touched = { projectId: project.id, designId: body.designIds };
    const links = db.testCaseDesigns.where(touched).all();
    // A link without a step belongs to the test case as a whole, and the empty list drops it here.
    // Links (T1, none), (T1, S1) and (T1, S2) thus count as one test case and two steps.
    const steps = new Set(links.flatMap((link) => link.stepId ?? []));
    const connections = db.designConnections.where({ projectId: project.id }).all();
    const chosen = new Set(body.designIds);
    return {
      impact: {
        rules: new Set(
          db.ruleDesigns
            .where(touched)
            .all()
            .map((link) => link.ruleId),
        ).size,
        testCases: new Set(links.filter((link) => !link.stepId).map((link) => link.testCaseId)).size,
        testCaseSteps: steps.size,
        connections: connections.filter(
          (line) => chosen.has(line.sourceDesignId) || chosen.has(line.targetDesignId),
        ).length,
      },
      designGraphVersion: db.versions.of(project, 'graph'),
    };
  }),

  del('/api/designs/bulk-delete', { right: 'write', body: Confirmed, invalid }, ({ project, body, db }) => {
    const designs = confirmed(db, project, body);
    for (const design of designs) db.designs.remove(design);
    return { deletedCount: designs.length };
  }),

  del(
    '/api/designs/bulk-images',
    { right: 'write', body: Confirmed, invalid },
    ({ project, user, body, db }) => {
      // Designs without an image are left out, so they are neither stamped with the user nor
      // counted as cleared.
      const designs = confirmed(db, project, body).filter((design) => design.imageKey);
      for (const design of designs)
        db.designs.change(design, { imageKey: null, imageUrl: null, updatedById: user.id });
      // The keys come from the rows fetched before the change, so this relies on change leaving
      // those objects as they were. The count below must run after the clearing: a key shared by A
      // and B is not reported as detached while B still uses it.
      const keys = new Set(designs.flatMap((design) => design.imageKey ?? []));
      return {
        clearedCount: designs.length,
        detachedImageKeys: [...keys].filter((imageKey) => db.designs.where({ imageKey }).count() === 0),
      };
    },
  ),
];

/**
 * Repeated ids are collapsed, so a design is not removed or counted twice. Each id is looked up
 * within the project.
 */
function confirmed(db: Records, project: Project, body: z.infer<typeof Confirmed>) {
  db.versions.expect(project, 'mapping', body.expectedVersion);
  db.versions.expect(project, 'graph', body.expectedDesignGraphVersion);
  return [...new Set(body.designIds)].map((id) => db.designs.get(id, project));
}
