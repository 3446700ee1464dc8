/*
 * Lists, adds, shows and changes milestones, with their statistics and the history of their
 * status. Reaching DONE, by creation or by change, archives the flow chart and ties the archive to
 * the milestone. Other modules call mustBeOpen to refuse writes under a completed milestone. A
 * change of status must name the status the client last saw, and leaves a row in the history.
 */
import { z } from 'zod';
import { Id, Page, Uuid } from '../../core/input.ts';
import { paged } from '../../core/paging.ts';
import { type RefusalKey, refuse } from '../../core/refusal.ts';
import { get, patch, post, type Route } from '../../core/routes.ts';
import type { Milestone } from '../../records/executions.ts';
import type { Records } from '../../records/records.ts';
import { archiveFlowChart } from '../designs/flow-charts.ts';
import { shownPerson } from '../people.ts';
import { shownMilestones, statusCounts } from './milestone-views.ts';

const Status = z.enum(['PENDING', 'TESTING', 'DONE', 'DROP'], 'api.error.milestone.statusInvalid');

const Fields = z.object({
  title: z.string().trim().min(1).max(500),
  description: z.string().max(10_000).nullable(),
  status: Status,
  startDate: z.iso.date().nullable(),
  endDate: z.iso.date().nullable(),
});

const invalid = 'api.error.milestone.inputInvalid';

export const milestoneRoutes: Route[] = [
  get(
    '/api/milestones',
    { right: 'read', query: Page.extend({ group: z.literal('open').optional() }) },
    ({ project, query, db }) => {
      // Open milestones are those still PENDING or TESTING; DONE and DROP are left out.
      const status: Milestone['status'][] | undefined = query.group && ['PENDING', 'TESTING'];
      const milestones = db.milestones.where({ projectId: project.id, status });
      return paged(milestones, query, (found) => shownMilestones(db, found));
    },
  ),

  post(
    '/api/milestones',
    {
      right: 'write',
      body: Fields.extend({ projectId: Id, idempotencyKey: Uuid }),
      invalid,
      once: 'api.error.milestone.idempotencyConflict',
    },
    ({ body: { idempotencyKey: _, ...fields }, db, clock }) => {
      mustBeInOrder(fields);
      const milestone = db.milestones.add({ ...fields, flowChartSnapshotId: null });
      // A milestone created as DONE is archived at once, but gets no history row, since no earlier
      // status exists.
      return shown(db, fields.status === 'DONE' ? completeMilestone(db, milestone, clock.iso()) : milestone);
    },
  ),

  get('/api/milestones/:milestoneId', { right: 'read' }, ({ project, params, db }) =>
    shown(db, db.milestones.get(params.milestoneId, project)),
  ),

  patch(
    '/api/milestones/:milestoneId',
    {
      right: 'write',
      body: Fields.partial().extend({
        expectedStatus: Status.optional(),
        statusReason: z.string().max(2000).optional(),
      }),
      invalid,
    },
    ({ project, user, params, body: { expectedStatus, statusReason, ...changes }, db, clock }) => {
      const milestone = db.milestones.get(params.milestoneId, project);
      const { status: fromStatus } = milestone;
      const toStatus = changes.status ?? fromStatus;
      const changesStatus = toStatus !== fromStatus;
      // A new status needs expectedStatus. Sending the present status again is no change, so it
      // needs none and causes neither a history row nor another archive.
      if (changesStatus && !expectedStatus) refuse(400, invalid);
      // An expectedStatus that was sent is compared even if only other fields change.
      if (expectedStatus && expectedStatus !== fromStatus) {
        refuse(409, 'api.error.milestone.versionConflict');
      }
      // The changes are laid over the stored row, so one date alone is also checked: with a stored
      // start of 2025-03-10, an end of 2025-03-01 is refused.
      mustBeInOrder({ ...milestone, ...changes });
      const changed = db.milestones.change(milestone, changes);
      if (!changesStatus) return shown(db, changed);
      // An empty reason is saved as null.
      const reason = statusReason || null;
      db.milestoneChanges.add({ milestoneId: milestone.id, actorId: user.id, fromStatus, toStatus, reason });
      // The archive is made from the milestone as changed, after the new fields are saved.
      return shown(db, toStatus === 'DONE' ? completeMilestone(db, changed, clock.iso()) : changed);
    },
  ),

  get('/api/milestones/:milestoneId/stats', { right: 'read' }, ({ project, params, db }) => {
    const milestone = db.milestones.get(params.milestoneId, project);
    const records = db.testRecords.where({ milestoneId: milestone.id });
    return { statuses: { total: records.count(), ...statusCounts(records) } };
  }),

  get(
    '/api/milestones/:milestoneId/history',
    { right: 'read', query: Page },
    ({ project, params, query, db }) => {
      const milestone = db.milestones.get(params.milestoneId, project);
      return paged(db.milestoneChanges.where({ milestoneId: milestone.id }), query, (changes) =>
        changes.map(({ actorId, ...change }) => ({
          ...change,
          actor: shownPerson(db, actorId, 'name'),
        })),
      );
    },
  ),
];

/** What was tested under a completed milestone stays as it is. */
export function mustBeOpen(db: Records, milestoneId: string, completed: RefusalKey): void {
  // Only DONE blocks: a dropped milestone, or one that isn't found, passes. The caller chooses the
  // refusal key.
  if (db.milestones.find(milestoneId)?.status === 'DONE') refuse(409, completed);
}

/** Keeps what was tested in an archive. */
export function completeMilestone(db: Records, milestone: Milestone, now: string): Milestone {
  // Completing a milestone again makes a new archive, whose id replaces the former one.
  return db.milestones.change(milestone, { flowChartSnapshotId: archiveFlowChart(db, milestone, now).id });
}

function mustBeInOrder({ startDate, endDate }: Pick<Milestone, 'startDate' | 'endDate'>): void {
  // ISO dates sort as text in calendar order, so plain comparison works. Equal dates pass, and so
  // does a range with an open end.
  if (startDate && endDate && endDate < startDate) refuse(400, 'api.error.milestone.dateRangeInvalid');
}

function shown(db: Records, milestone: Milestone) {
  return shownMilestones(db, [milestone])[0];
}
