/*
 * Lists, adds, renames and removes the tags of a project. Both ways to set a name first bring it
 * into one normal form and then pass it through the same check for names already taken. Answers
 * that show a tag add the number of its design links, counted at that moment.
 */
import { z } from 'zod';
import { Moment } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { del, get, patch, post, type Route } from '../../core/routes.ts';
import type { Project, Tag } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';

const mostTags = 500;

/**
 * Normalizing comes before the check, so the rule applies to the name as it is stored: a
 * full-width "ＵＩ" with blanks around it becomes "UI". Blanks inside a name are refused, and the u
 * flag makes the limit count code points, not UTF-16 units.
 */
const TagName = z
  .string()
  .transform((name) => name.normalize('NFKC').trim())
  .pipe(z.string().regex(/^[^\s\p{Cc}]{1,40}$/u));

const invalid = 'api.error.tag.inputInvalid';

export const tagRoutes: Route[] = [
  get('/api/projects/:projectId/tags', { right: 'read' }, ({ project, db }) =>
    db.tags
      .where({ projectId: project.id })
      .all()
      .map((tag) => shownTag(db, tag)),
  ),

  post(
    '/api/projects/:projectId/tags',
    { right: 'write', body: z.object({ name: TagName }), invalid },
    ({ project, user, body, db }) => {
      // With 499 tags one more is accepted; with 500 the request is refused.
      if (db.tags.where({ projectId: project.id }).count() >= mostTags) refuse(413, 'api.error.tag.capacity');
      mustBeFree(db, project, body.name);
      const tag = db.tags.add({ name: body.name, projectId: project.id, createdById: user.id });
      return { tag: shownTag(db, tag) };
    },
  ),

  patch(
    '/api/projects/:projectId/tags/:tagId',
    { right: 'write', body: z.object({ name: TagName, expectedUpdatedAt: Moment }), invalid },
    ({ project, params, body, db }) => {
      const tag = db.tags.get(params.tagId, project, body.expectedUpdatedAt);
      // The tag itself is passed along so that its own name doesn't block it: "ui" can become
      // "UI".
      mustBeFree(db, project, body.name, tag);
      return { tag: shownTag(db, db.tags.change(tag, { name: body.name })) };
    },
  ),

  del(
    '/api/projects/:projectId/tags/:tagId',
    { right: 'write', query: z.object({ expectedUpdatedAt: Moment }), invalid },
    ({ project, params, query, db }) => {
      db.tags.remove(db.tags.get(params.tagId, project, query.expectedUpdatedAt));
    },
  ),
];

/** Names that differ in case alone are one tag. */
function mustBeFree(db: Records, project: Project, name: string, renamed?: Tag): void {
  const others = db.tags.where({ projectId: project.id }).except('id', renamed ? [renamed.id] : []);
  // Case is ignored only for comparing; the name is saved as it was typed after normalizing.
  const taken = others.all().some((tag) => tag.name.toLowerCase() === name.toLowerCase());
  if (taken) refuse(409, 'api.error.tag.nameConflict');
}

function shownTag(db: Records, tag: Tag) {
  return { ...tag, designCount: db.designTags.where({ tagId: tag.id }).count() };
}
