/*
 * Connects designs with rules or test cases in bulk, and disconnects them from rules. Both routes
 * check the expected mapping version first, then go through each pair of the given ids and touch
 * those whose link isn't as asked. Repeating a request's ids therefore does no harm: the second
 * pass finds the link already there or already gone.
 */
import { z } from 'zod';
import { Id } from '../core/input.ts';
import { refuse } from '../core/refusal.ts';
import { post, type Route } from '../core/routes.ts';

const chosen = { expectedVersion: z.string(), designIds: z.array(Id).min(1) };
const invalid = 'api.error.mapping.inputInvalid';

/** Links of designs with rules and test cases, many at a time; links that are already as asked stay. */
export const designAssignmentRoutes: Route[] = [
  post(
    '/api/projects/:projectId/design-rule-assignments',
    {
      right: 'write',
      body: z.object({ ...chosen, ruleIds: z.array(Id).min(1), action: z.enum(['connect', 'disconnect']) }),
      invalid,
    },
    ({ project, body: { expectedVersion, designIds, ruleIds, action }, db }) => {
      db.versions.expect(project, 'mapping', expectedVersion);
      const rules = db.rules.where({ projectId: project.id, id: ruleIds }).all();
      // Duplicates are taken out before counting: ids a, a, b need two rules. Fewer found means
      // that one is unknown or belongs to another project.
      if (rules.length < new Set(ruleIds).size) refuse(400, 'api.error.design.ruleProjectMismatch');
      // map looks up all the designs before the loop changes its first link.
      for (const design of designIds.map((id) => db.designs.get(id, project))) {
        for (const rule of rules) {
          const link = db.ruleDesigns.where({ designId: design.id, ruleId: rule.id }).first();
          if (link && action === 'disconnect') db.ruleDesigns.remove(link);
          if (!link && action === 'connect') {
            db.ruleDesigns.add({ projectId: project.id, designId: design.id, ruleId: rule.id });
          }
        }
      }
    },
  ),

  post(
    '/api/projects/:projectId/design-testcase-assignments',
    {
      right: 'write',
      body: z.object({ ...chosen, testCaseIds: z.array(Id).min(1), action: z.literal('connect') }),
      invalid,
    },
    ({ project, body: { expectedVersion, designIds, testCaseIds }, db }) => {
      db.versions.expect(project, 'mapping', expectedVersion);
      for (const design of designIds.map((id) => db.designs.get(id, project))) {
        for (const testCase of testCaseIds.map((id) => db.testCases.get(id, project))) {
          // A null stepId links the test case as a whole. It is part of the search, so a link to
          // one of its steps doesn't count as this one.
          const link = { testCaseId: testCase.id, designId: design.id, stepId: null };
          if (db.testCaseDesigns.where(link).count() > 0) continue;
          db.testCaseDesigns.add({ projectId: project.id, ...link });
        }
      }
    },
  ),
];
