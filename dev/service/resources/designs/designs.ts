/*
 * Lists, adds, shows and changes single designs. A change comes in one of two kinds under the same
 * address: a layout change, guarded by the workspace revision and stored in a separate place row,
 * or a content change, guarded by the design's own update time. Content is checked for a matching
 * image key and address before the design is written, and tags are kept as links beside it. Writes
 * answer with the design and the current versions.
 */
import { z } from 'zod';
import { Id, Moment, Page, Uuid } from '../../core/input.ts';
import { paged } from '../../core/paging.ts';
import { refuse } from '../../core/refusal.ts';
import { get, patch, post, type Route } from '../../core/routes.ts';
import type { Design } from '../../records/designs.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { fileReference, mustBeUploaded } from '../stored-files.ts';
import { designDetail, shownDesigns, writtenDesign } from './design-views.ts';

const mostDesigns = 1000;

const Content = z.object({
  projectId: Id,
  title: z.string().trim().min(1).max(200),
  description: z.string().nullable(),
  tagIds: z.array(Id).max(20),
  imageUrl: z.string().nullable(),
  imageKey: z.string().nullable(),
});
const ContentChange = Content.partial().extend({ projectId: Id, expectedUpdatedAt: Moment });

const Layout = z.object({
  projectId: Id,
  expectedWorkspaceRevision: z.string(),
  canvasX: z.number().nullable(),
  canvasY: z.number().nullable(),
  nodeSize: z.number().nullable(),
});
/**
 * Either both coordinates come, with or without a size, or the size comes alone. With canvasX and
 * nodeSize but no canvasY, the second form matches and canvasX is stripped.
 */
const LayoutChange = z.union([
  Layout.partial({ nodeSize: true }),
  Layout.omit({ canvasX: true, canvasY: true }),
]);

const invalid = 'api.error.design.inputInvalid';

export const designRoutes: Route[] = [
  get('/api/designs', { right: 'read', query: Page }, ({ project, query, db }) =>
    paged(db.designs.where({ projectId: project.id }), query, (designs) =>
      shownDesigns(db, project, designs),
    ),
  ),

  post(
    '/api/designs',
    {
      right: 'write',
      body: Content.extend({ idempotencyKey: Uuid }),
      invalid,
      once: 'api.error.design.idempotencyConflict',
    },
    ({ project, user, body: { tagIds, idempotencyKey: _, ...content }, db }) => {
      mustHoldTogether(db, project, content);
      // With 999 designs one more is accepted; at 1000 the request is refused.
      if (db.designs.where({ projectId: project.id }).count() >= mostDesigns) {
        refuse(413, 'api.error.designGraph.capacityExceeded');
      }
      const design = db.designs.add({ ...content, createdById: user.id, updatedById: null });
      setTags(db, project, design, tagIds);
      return writtenDesign(db, project, design);
    },
  ),

  get('/api/designs/:designId', { right: 'read' }, ({ project, params, db }) =>
    designDetail(db, project, db.designs.get(params.designId, project)),
  ),

  patch(
    '/api/designs/:designId',
    { right: 'write', body: z.union([LayoutChange, ContentChange]), invalid },
    ({ project, user, params, body, db }) => {
      // The union tries the layout forms first, and parsing strips unknown keys, so this key is
      // present just when a layout form matched.
      if ('expectedWorkspaceRevision' in body) {
        db.versions.expect(project, 'workspace', body.expectedWorkspaceRevision);
        const design = db.designs.get(params.designId, project);
        const { projectId: _, expectedWorkspaceRevision: __, ...place } = body;
        // The design row itself is not written, so moving a design does not change who last
        // updated it.
        placeDesign(db, design, place);
        return writtenDesign(db, project, design);
      }
      const { expectedUpdatedAt, tagIds, ...content } = body;
      const design = db.designs.get(params.designId, project, expectedUpdatedAt);
      mustHoldTogether(db, project, content);
      // Tags left out stay as they are, whereas an empty list is truthy and takes them all off.
      if (tagIds) setTags(db, project, design, tagIds);
      const changed = db.designs.change(design, { ...content, updatedById: user.id });
      return writtenDesign(db, project, changed);
    },
  ),
];

type Place = { canvasX?: number | null; canvasY?: number | null; nodeSize?: number | null };

/** Fields that are not given stay as they are. */
export function placeDesign(db: Records, design: Design, place: Place): void {
  // Undefined values must go, or the spread below would overwrite the nulls with them. Null is
  // kept, as it clears a field.
  const given = Object.fromEntries(Object.entries(place).filter(([, value]) => value !== undefined));
  const former = db.designPlaces.where({ designId: design.id }).first();
  if (former) db.designPlaces.change(former, given);
  else {
    // A first layout with just a nodeSize of 120 gives a row with that size and null coordinates.
    const nowhere = { canvasX: null, canvasY: null, nodeSize: null };
    db.designPlaces.add({ projectId: design.projectId, designId: design.id, ...nowhere, ...given });
  }
}

/**
 * Key and address must be given, cleared or left out together. In a change that sends just
 * imageUrl, the reference is undefined and differs from it, so the change is refused.
 */
function mustHoldTogether(db: Records, project: Project, { imageKey, imageUrl }: Partial<Design>): void {
  const reference = typeof imageKey === 'string' ? fileReference(imageKey) : imageKey;
  if (imageUrl !== reference) refuse(400, 'api.error.design.imageInvalid');
  if (imageKey) mustBeUploaded(db, project, imageKey, 'api.error.design.imageInvalid');
}

/**
 * Makes the design's tags equal to the list: links outside it go first, then each listed tag is
 * found in the project and linked. Tags that were already there are linked again, so this counts
 * on link accepting an existing pair.
 */
function setTags(db: Records, project: Project, design: Design, tagIds: string[]): void {
  for (const link of db.designTags.where({ designId: design.id }).except('tagId', tagIds).all()) {
    db.designTags.remove(link);
  }
  for (const tagId of tagIds) {
    const tag = db.tags.get(tagId, project);
    db.designTags.link({ projectId: project.id, designId: design.id, tagId: tag.id });
  }
}
