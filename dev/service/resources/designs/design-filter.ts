/*
 * Turns a tag and text filter into the designs of a project that match it.
 */
import { z } from 'zod';
import { Id, many } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import type { Design } from '../../records/designs.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';

export const DesignFilter = z.object({
  tagMatch: z.literal('ANY').optional(),
  search: z.string().default(''),
  tagIds: many(Id).pipe(z.array(Id).max(20)),
});
export type DesignFilter = z.infer<typeof DesignFilter>;

/** The designs that carry any of the tags and match the search; without tags, all that match. */
export function filteredDesigns(db: Records, project: Project, { tagIds, search }: DesignFilter): Design[] {
  const known = db.tags.where({ projectId: project.id, id: tagIds }).count();
  // Distinct ids are compared, so a tag given twice passes, while one that is not in the project
  // refuses the whole filter.
  if (known < new Set(tagIds).size) refuse(400, 'api.error.workspace.filterInvalid');
  // Undefined means no condition on the id. An empty list would instead say that no design carries
  // the tags.
  const tagged = tagIds.length > 0 ? db.designTags.where({ tagId: tagIds }).values('designId') : undefined;
  return db.designs
    .where({ projectId: project.id, id: tagged })
    .containing(search, 'title', 'description')
    .all();
}
