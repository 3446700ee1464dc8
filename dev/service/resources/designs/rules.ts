/*
 * Lists, adds, changes, deletes and orders the rules of a project. A rule's place counts within
 * its group, and rules without a group form a list of their own. Adding and changing go through
 * two shared functions that check the group and find the place, and other modules use them too.
 * Reordering and moving instead gather the affected list and number it anew, after checking the
 * mapping version.
 */
import { z } from 'zod';
import { Id, Moment, Page, Uuid } from '../../core/input.ts';
import { inOrderOf, nextPlace, putInOrder } from '../../core/order.ts';
import { paged } from '../../core/paging.ts';
import { refuse } from '../../core/refusal.ts';
import { projectFor } from '../../core/rights.ts';
import { del, get, patch, post, type Route } from '../../core/routes.ts';
import type { Rule } from '../../records/designs.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';

const Fields = z.object({
  projectId: Id,
  description: z.string().trim().min(1),
  ruleGroupId: Id.nullable(),
});
const expected = { projectId: Id, expectedVersion: z.string() };
const invalid = 'api.error.rule.inputInvalid';

export const ruleRoutes: Route[] = [
  get(
    '/api/rules',
    { query: Page.extend({ projectId: Id.optional(), ruleGroupId: Id.optional() }) },
    ({ user, query, db }) => {
      // The project may be left out if a group is given, and is then taken from the group. If both
      // are given, the project named counts and the group just filters.
      const { ruleGroupId, projectId = db.ruleGroups.find(ruleGroupId)?.projectId } = query;
      if (!projectId) return refuse(400, 'api.error.ruleGroupOrProjectIdRequired');
      // The route declares no right, because the project is not known until here, so access has to
      // be checked by hand.
      const project = projectFor(db, user, projectId, 'read');
      return paged(db.rules.where({ projectId: project.id, ruleGroupId }), query);
    },
  ),

  post(
    '/api/rules',
    {
      right: 'write',
      body: Fields.partial({ ruleGroupId: true }).extend({ idempotencyKey: Uuid.optional() }),
      invalid,
      once: 'api.error.rule.idempotencyConflict',
    },
    ({ project, body, db }) => addRule(db, project, body.description, body.ruleGroupId ?? null),
  ),

  get('/api/rules/:ruleId', { right: 'read' }, ({ project, params, db }) =>
    db.rules.get(params.ruleId, project),
  ),

  patch(
    '/api/rules/:ruleId',
    { right: 'write', body: Fields.partial().extend({ projectId: Id, expectedUpdatedAt: Moment }), invalid },
    ({ project, params, body: { expectedUpdatedAt, ...changes }, db }) =>
      changeRule(db, project, db.rules.get(params.ruleId, project, expectedUpdatedAt), changes),
  ),

  del(
    '/api/rules/:ruleId',
    { right: 'write', query: z.object(expected), invalid },
    ({ project, params, query, db }) => {
      db.versions.expect(project, 'mapping', query.expectedVersion);
      db.rules.remove(db.rules.get(params.ruleId, project));
    },
  ),

  post(
    '/api/rules/reorder',
    { right: 'write', body: z.object({ ...expected, ids: z.array(Id).min(1) }), invalid },
    ({ project, body, db }) => {
      db.versions.expect(project, 'mapping', body.expectedVersion);
      // Looking up each id also ties it to the project. The ids may span several groups, and the
      // rules of every group touched are gathered, once per group, including those not named in
      // the request.
      const groups = body.ids.map((id) => db.rules.get(id, project).ruleGroupId);
      const siblings = [...new Set(groups)].flatMap((ruleGroupId) =>
        db.rules.where({ projectId: project.id, ruleGroupId }).all(),
      );
      putInOrder(db.rules, inOrderOf(body.ids, siblings));
    },
  ),

  post(
    '/api/rules/move',
    {
      right: 'write',
      body: z.object({
        ...expected,
        movedId: Id,
        targetRuleGroupId: Id.nullable(),
        targetIndex: z.int().min(0),
      }),
      invalid,
    },
    ({ project, body: { expectedVersion, movedId, targetRuleGroupId, targetIndex }, db }) => {
      db.versions.expect(project, 'mapping', expectedVersion);
      // The target must be a group of this project; null stands for the ungrouped rules and needs
      // no lookup.
      if (targetRuleGroupId) db.ruleGroups.get(targetRuleGroupId, project);
      // Just the group is set here. The rule's old place number stays until the list is put in
      // order below.
      const moved = db.rules.change(db.rules.get(movedId, project), { ruleGroupId: targetRuleGroupId });
      const others = db.rules
        .where({ projectId: project.id, ruleGroupId: targetRuleGroupId })
        .except('id', [movedId]);
      // The index counts places in the list without the moved rule. Moving A in A, B, C to index 2
      // leaves B, C and gives B, C, A. An index past the end also puts it last.
      putInOrder(db.rules, others.all().toSpliced(targetIndex, 0, moved));
    },
  ),
];

export function addRule(db: Records, project: Project, description: string, ruleGroupId: string | null) {
  return db.rules.add({ projectId: project.id, description, ...placeIn(db, project, ruleGroupId) });
}

/** A rule that changes its group goes to the end of the new one. */
export function changeRule(
  db: Records,
  project: Project,
  rule: Rule,
  { ruleGroupId = rule.ruleGroupId, ...changes }: Partial<Pick<Rule, 'description' | 'ruleGroupId'>>,
) {
  // Leaving the group out keeps it, by the default above, while null takes the rule out. If the
  // group stays the same, so does the place.
  const place = ruleGroupId === rule.ruleGroupId ? {} : placeIn(db, project, ruleGroupId);
  return db.rules.change(rule, { ...changes, ...place });
}

/**
 * Group and place are returned together, so a rule cannot get a group without a place that fits
 * it. The group must be found in the project before the place is worked out.
 */
function placeIn(db: Records, project: Project, ruleGroupId: string | null) {
  if (ruleGroupId) db.ruleGroups.get(ruleGroupId, project);
  return {
    ruleGroupId,
    displayOrder: nextPlace(db.rules.where({ projectId: project.id, ruleGroupId })),
  };
}
