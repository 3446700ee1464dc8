/*
 * Connects designs with rules or test cases in bulk, and disconnects them from rules. Both routes
 * check the expected mapping version and look up everything the request names before they change a
 * link. Connecting calls link for each pair without searching first, so leaving existing links
 * alone rests on that method.
 */
import { z } from 'zod';
import { Id } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { post, type Route } from '../../core/routes.ts';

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
      // The set keeps repeated ids from looking like missing rules: a, a, b are two rules, and
      // finding two is enough.
      if (rules.length < new Set(ruleIds).size) refuse(400, 'api.error.design.ruleProjectMismatch');
      // Looked up ahead of the branch, so disconnecting goes through the same project lookup
      // although it then works with the ids.
      const designs = designIds.map((id) => db.designs.get(id, project));
      if (action === 'disconnect') {
        // One search covers all pairs, and pairs without a link simply don't turn up.
        for (const link of db.ruleDesigns.where({ designId: designIds, ruleId: ruleIds }).all()) {
          db.ruleDesigns.remove(link);
        }
        return;
      }
      for (const design of designs) {
        for (const rule of rules) {
          db.ruleDesigns.link({ projectId: project.id, designId: design.id, ruleId: rule.id });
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
      const testCases = testCaseIds.map((id) => db.testCases.get(id, project));
      for (const design of designIds.map((id) => db.designs.get(id, project))) {
        for (const testCase of testCases) {
          // A null stepId makes this a link to the whole test case and not to one of its steps.
          const link = { testCaseId: testCase.id, designId: design.id, stepId: null };
          db.testCaseDesigns.link({ projectId: project.id, ...link });
        }
      }
    },
  ),
];
