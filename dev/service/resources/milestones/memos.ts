/*
 * Lists and adds memos on a test record. Both routes first settle that the record belongs to the
 * project, then work with its id alone, and both show a memo with its author and the review status
 * of the web run it is linked to.
 */
import { z } from 'zod';
import { Id, Page, Uuid } from '../../core/input.ts';
import { paged } from '../../core/paging.ts';
import { refuse } from '../../core/refusal.ts';
import { get, post, type Route } from '../../core/routes.ts';
import type { Memo } from '../../records/executions.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { shownPerson } from '../people.ts';
import { reviewState } from '../web-automation/review/review-state.ts';

const path = '/api/milestone-testcase-memos';
const invalid = 'api.error.memo.inputInvalid';

export const memoRoutes: Route[] = [
  get(path, { right: 'read', query: Page.extend({ recordId: Id }), invalid }, ({ project, query, db }) => {
    const recordId = recordIn(db, project, query.recordId);
    return paged(db.memos.where({ recordId }), query, (memos) => memos.map((memo) => shown(db, memo)));
  }),

  post(
    path,
    {
      right: 'write',
      body: z.object({
        projectId: Id,
        recordId: Id,
        contentHTML: z.string().min(1, 'api.error.memo.contentRequired'),
        idempotencyKey: Uuid,
      }),
      invalid,
      once: 'api.error.memo.idempotencyConflict',
    },
    ({ project, user, body: { recordId, contentHTML }, db }) =>
      shown(db, db.memos.add({ recordId: recordIn(db, project, recordId), contentHTML, authorId: user.id })),
  ),
];

/**
 * A record of another project gets the same 404 as one that doesn't exist. When a memo is added,
 * this runs before the row is written, so a refused request leaves no memo behind.
 */
function recordIn(db: Records, project: Project, id: string): string {
  const record = db.testRecords.find(id);
  return record?.projectId === project.id ? record.id : refuse(404, 'api.error.memo.recordNotFound');
}

/**
 * authorId and webRunId are replaced by what they point to. The review status is worked out anew
 * on each call, so an old memo shows the run's present state; a memo whose run isn't found gets
 * null.
 */
function shown(db: Records, { authorId, webRunId, ...memo }: Memo) {
  const author = shownPerson(db, authorId, 'name', 'profileImageUrl');
  const run = db.webRuns.find(webRunId);
  const webAutomationRun = run ? { id: run.id, reviewStatus: reviewState(db, run).reviewStatus } : null;
  return { ...memo, author, webAutomationRun };
}
