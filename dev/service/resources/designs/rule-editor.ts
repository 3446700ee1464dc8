/*
 * Applies a whole editing session on rules in one request. The mapping version is checked first,
 * then new groups are added so that their temporary ids can be swapped for real ones, then each
 * rule is added or changed and linked to the given designs.
 */
import { z } from 'zod';
import { Id, Uuid } from '../../core/input.ts';
import { post, type Route } from '../../core/routes.ts';
import { addRuleGroup } from './rule-groups.ts';
import { addRule, changeRule } from './rules.ts';

const text = z.string().trim().min(1);
const ruleGroupId = z.string().nullish();

const Batch = z.object({
  idempotencyKey: Uuid,
  expectedVersion: z.string(),
  designIds: z.array(Id).default([]),
  tempGroups: z.array(z.object({ clientId: z.string().startsWith('temp-group-'), title: text })),
  rules: z.array(
    z.discriminatedUnion('operation', [
      z.object({
        operation: z.literal('create'),
        clientId: z.string().startsWith('temp-'),
        description: text,
        ruleGroupId,
      }),
      z.object({ operation: z.literal('update'), id: Id, description: text, ruleGroupId }),
    ]),
  ),
});

/** All that the rule editor did, in one step: new groups, new and changed rules, and their designs. */
export const ruleEditorRoutes: Route[] = [
  post(
    '/api/projects/:projectId/rule-editor-batch',
    {
      right: 'write',
      body: Batch,
      invalid: 'api.error.mapping.inputInvalid',
      once: 'api.error.mapping.idempotencyConflict',
    },
    ({ project, body, db }) => {
      db.versions.expect(project, 'mapping', body.expectedVersion);
      const groups = new Map(
        body.tempGroups.map(({ clientId, title }) => [clientId, addRuleGroup(db, project, title).id]),
      );
      const designs = body.designIds.map((id) => db.designs.get(id, project));
      for (const edited of body.rules) {
        // A temporary id becomes the id of the group just added, and another id is used as it is.
        // No group given means null, so an update that leaves the group out takes the rule out of
        // its group, unlike a change to a single rule.
        const group = groups.get(edited.ruleGroupId ?? '') ?? edited.ruleGroupId ?? null;
        const rule =
          edited.operation === 'create'
            ? addRule(db, project, edited.description, group)
            : changeRule(db, project, db.rules.get(edited.id, project), {
                description: edited.description,
                ruleGroupId: group,
              });
        // Every rule in the batch is linked to every design given. Links are just added here; none
        // is taken away.
        for (const design of designs) {
          db.ruleDesigns.link({ projectId: project.id, ruleId: rule.id, designId: design.id });
        }
      }
    },
  ),
];
