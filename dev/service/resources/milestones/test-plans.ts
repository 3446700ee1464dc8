/*
 * Lists, adds, shows, changes and removes the test plans of a milestone. Adding and changing first
 * look up the row in the project and then refuse if the milestone is completed. Answers carry the
 * milestone's present status and the number of runners, both read when the plan is shown.
 */
import { z } from 'zod';
import { Id, Moment, Page, Uuid } from '../../core/input.ts';
import { paged } from '../../core/paging.ts';
import { del, get, patch, post, type Route } from '../../core/routes.ts';
import type { TestPlan } from '../../records/executions.ts';
import type { Records } from '../../records/records.ts';
import { mustBeOpen } from './milestones.ts';

/**
 * Shared by creation and change. A change must send all three fields, and as zod drops unknown
 * keys, it can't move a plan to another milestone or replace its test cases.
 */
const Fields = z.object({
  title: z.string().trim().min(1).max(500),
  description: z.string().max(10_000),
  platform: z.enum(['WEB', 'IOS', 'ANDROID']),
});

const completed = 'api.error.testPlan.milestoneCompleted';
const invalid = 'api.error.testPlan.inputInvalid';

export const testPlanRoutes: Route[] = [
  get(
    '/api/test-plans',
    { right: 'read', query: Page.extend({ milestoneId: Id }) },
    ({ project, query, db }) => {
      const plans = db.testPlans.where({ projectId: project.id, milestoneId: query.milestoneId });
      return paged(plans, query, (found) => found.map((plan) => shown(db, plan)));
    },
  ),

  post(
    '/api/test-plans',
    {
      right: 'write',
      body: Fields.extend({
        projectId: Id,
        milestoneId: Id,
        testCaseIds: z.array(Id).max(1000).default([]),
        idempotencyKey: Uuid,
      }),
      invalid,
      once: 'api.error.testPlan.idempotencyConflict',
    },
    ({ project, body: { idempotencyKey: _, ...fields }, db }) => {
      const milestone = db.milestones.get(fields.milestoneId, project);
      // The milestone is looked up first because mustBeOpen lets an id that isn't found pass.
      mustBeOpen(db, milestone.id, completed);
      return shown(db, db.testPlans.add(fields));
    },
  ),

  get('/api/test-plans/:planId', { right: 'read' }, ({ project, params, db }) =>
    shown(db, db.testPlans.get(params.planId, project)),
  ),

  patch(
    '/api/test-plans/:planId',
    { right: 'write', body: Fields.extend({ expectedUpdatedAt: Moment }), invalid },
    ({ project, params, body: { expectedUpdatedAt, ...changes }, db }) => {
      const plan = db.testPlans.get(params.planId, project, expectedUpdatedAt);
      // The milestone is taken from the stored plan, not from the request.
      mustBeOpen(db, plan.milestoneId, completed);
      return shown(db, db.testPlans.change(plan, changes));
    },
  ),

  del('/api/test-plans/:planId', { right: 'write' }, ({ project, params, db }) => {
    db.testPlans.remove(db.testPlans.get(params.planId, project));
  }),
];

/**
 * The list of test cases can hold up to 1000 ids and is left out of the answer. The status is
 * undefined if the milestone isn't found.
 */
function shown(db: Records, { testCaseIds: _, ...plan }: TestPlan) {
  return {
    ...plan,
    milestone: { status: db.milestones.find(plan.milestoneId)?.status },
    runnerCount: db.testRunners.where({ testPlanId: plan.id }).count(),
  };
}
