/*
 * Manages the groups that rules are sorted into, and their order within a project. Renaming is
 * guarded by the group's own update time, while deleting and reordering check the mapping version,
 * since they affect more than one row. Adding is shared with the rule editor, and rules that lose
 * their group are moved by the function that changes rules.
 */
import { z } from 'zod';
import { Id, Moment, Page, Uuid } from '../../core/input.ts';
import { inOrderOf, nextPlace, putInOrder } from '../../core/order.ts';
import { paged } from '../../core/paging.ts';
import { del, get, patch, post, type Route } from '../../core/routes.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { changeRule } from './rules.ts';

const title = z.string().trim().min(1);
const expected = { projectId: Id, expectedVersion: z.string() };
const invalid = 'api.error.ruleGroup.inputInvalid';

export const ruleGroupRoutes: Route[] = [
  get('/api/rulegroups', { right: 'read', query: Page }, ({ project, query, db }) =>
    paged(db.ruleGroups.where({ projectId: project.id }), query),
  ),

  post(
    '/api/rulegroups',
    {
      right: 'write',
      body: z.object({ projectId: Id, title, idempotencyKey: Uuid }),
      invalid,
      once: 'api.error.ruleGroup.idempotencyConflict',
    },
    ({ project, body, db }) => addRuleGroup(db, project, body.title),
  ),

  get('/api/rulegroups/:groupId', { right: 'read' }, ({ project, params, db }) =>
    db.ruleGroups.get(params.groupId, project),
  ),

  patch(
    '/api/rulegroups/:groupId',
    { right: 'write', body: z.object({ projectId: Id, title, expectedUpdatedAt: Moment }), invalid },
    ({ project, params, body, db }) => {
      const group = db.ruleGroups.get(params.groupId, project, body.expectedUpdatedAt);
      return db.ruleGroups.change(group, { title: body.title });
    },
  ),

  del(
    '/api/rulegroups/:groupId',
    { right: 'write', query: z.object({ ...expected, mode: z.enum(['rules', 'group']) }), invalid },
    ({ project, params, query, db }) => {
      db.versions.expect(project, 'mapping', query.expectedVersion);
      const group = db.ruleGroups.get(params.groupId, project);
      // In mode rules the group's rules are deleted and the group stays, now empty. In mode group
      // the rules survive: each one is put at the end of the ungrouped rules in turn.
      for (const rule of db.rules.where({ ruleGroupId: group.id }).all()) {
        if (query.mode === 'rules') db.rules.remove(rule);
        else changeRule(db, project, rule, { ruleGroupId: null });
      }
      // The group goes last, after its rules have been moved out, so that none of them points to a
      // group that is gone.
      if (query.mode === 'group') db.ruleGroups.remove(group);
    },
  ),

  post(
    '/api/rulegroups/reorder',
    { right: 'write', body: z.object({ ...expected, ids: z.array(Id) }), invalid },
    ({ project, body, db }) => {
      db.versions.expect(project, 'mapping', body.expectedVersion);
      // The given ids are set against all groups of the project, because the order runs over the
      // whole project.
      putInOrder(db.ruleGroups, inOrderOf(body.ids, db.ruleGroups.where({ projectId: project.id }).all()));
    },
  ),
];

/**
 * The caller checks any version; a new group takes the next place among the project's groups.
 */
export function addRuleGroup(db: Records, project: Project, title: string) {
  const displayOrder = nextPlace(db.ruleGroups.where({ projectId: project.id }));
  return db.ruleGroups.add({ projectId: project.id, title, displayOrder });
}
