/*
 * Serves the test runners of a project: listing by test plan or milestone, creating, reading,
 * changing and removing them. Handlers that return a runner pass it through one view, which adds
 * the manager's public fields and the record counts on every answer. Creating and changing share a
 * manager check that needs the project at hand, so it runs in the handlers and not in the body
 * schema.
 */
import { z } from 'zod';
import { Id, Moment, Page, Uuid } from '../../core/input.ts';
import { paged } from '../../core/paging.ts';
import { refuse } from '../../core/refusal.ts';
import { roleIn } from '../../core/rights.ts';
import { del, get, patch, post, type Route } from '../../core/routes.ts';
import type { TestRunner } from '../../records/executions.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { shownPerson } from '../people.ts';
import { statusCounts } from './milestone-views.ts';
import { mustBeOpen } from './milestones.ts';

const Fields = z.object({
  name: z.string().trim().min(1).max(500),
  description: z.string().max(10_000),
  managerId: Id.nullable(),
});

const invalid = 'api.error.testRunner.inputInvalid';

export const testRunnerRoutes: Route[] = [
  get(
    '/api/test-runners',
    { right: 'read', query: Page.extend({ testPlanId: Id.optional(), milestoneId: Id.optional() }) },
    ({ project, query: { testPlanId, milestoneId, ...page }, db }) => {
      // Either id is enough; a request with neither is refused before any lookup.
      if (!testPlanId && !milestoneId) refuse(400, 'api.error.testPlanOrMilestoneIdRequired');
      const runners = db.testRunners.where({ projectId: project.id, testPlanId, milestoneId });
      return paged(runners, page, (found) => found.map((runner) => shown(db, runner)));
    },
  ),

  post(
    '/api/test-runners',
    {
      right: 'write',
      body: Fields.partial({ managerId: true }).extend({
        projectId: Id,
        testPlanId: Id,
        idempotencyKey: Uuid,
      }),
      invalid,
      once: 'api.error.testRunner.idempotencyConflict',
    },
    ({ project, body: { idempotencyKey: _, managerId = null, ...fields }, db }) => {
      // The milestone comes from the plan, not from the body, so a new runner cannot name a
      // milestone other than its plan's.
      const { milestoneId } = db.testPlans.get(fields.testPlanId, project);
      mustBeOpen(db, milestoneId, 'api.error.testRunner.milestoneCompleted');
      mustBeMember(db, project, managerId);
      return shown(db, db.testRunners.add({ ...fields, milestoneId, managerId }));
    },
  ),

  get('/api/test-runners/:runnerId', { right: 'read' }, ({ project, params, db }) =>
    shown(db, db.testRunners.get(params.runnerId, project)),
  ),

  patch(
    '/api/test-runners/:runnerId',
    {
      right: 'write',
      body: Fields.partial({ name: true, description: true }).extend({ expectedUpdatedAt: Moment }),
      invalid,
    },
    ({ project, params, body: { expectedUpdatedAt, ...changes }, db }) => {
      // The version the client last read goes into the lookup. The body must name managerId on
      // every change, since only name and description are optional there; null clears the manager.
      const runner = db.testRunners.get(params.runnerId, project, expectedUpdatedAt);
      mustBeMember(db, project, changes.managerId);
      return shown(db, db.testRunners.change(runner, changes));
    },
  ),

  del('/api/test-runners/:runnerId', { right: 'write' }, ({ project, params, db }) => {
    db.testRunners.remove(db.testRunners.get(params.runnerId, project));
  }),
];

/**
 * Null and undefined pass, as a runner may go without a manager. Anyone named must hold a role in
 * the project.
 */
function mustBeMember(db: Records, project: Project, userId: string | null | undefined): void {
  if (userId && !roleIn(db, project, userId)) refuse(400, 'api.error.testRunner.managerMustBeMember');
}

function shown(db: Records, runner: TestRunner) {
  // One query feeds both the total and the counts per status, so the two describe the same set of
  // records.
  const records = db.testRecords.where({ testRunnerId: runner.id });
  return {
    ...runner,
    manager: shownPerson(db, runner.managerId, 'name', 'email', 'profileImageUrl'),
    _count: { testCaseRecords: records.count() },
    statusCounts: statusCounts(records),
  };
}
