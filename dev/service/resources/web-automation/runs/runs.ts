/*
 * Lets users list, start, view and cancel the runs of a project. Starting checks the computer and
 * then that the record, script and environment still have the versions the user saw, before
 * createRun freezes them. The new run is only queued, and its computer has to claim it separately.
 * Cancelling compares versions too, and its effect depends on whether a computer has already taken
 * the run.
 */
import { z } from 'zod';
import {
  isTerminalWebRun,
  WebRunCancelRequest,
  type WebRunContext,
  type WebRunList,
} from '../../../../../shared/contracts/web-runs/web-run.ts';
import { WebRunCreateRequest } from '../../../../../shared/contracts/web-runs/web-run-protocol.ts';
import { having, Id } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { mayWrite } from '../../../core/rights.ts';
import { Answer, get, post, type Route } from '../../../core/routes.ts';
import type { Project } from '../../../records/projects.ts';
import type { Records } from '../../../records/records.ts';
import { mustBeOpen } from '../../milestones/milestones.ts';
import { mustBeAgentOf, provenTarget } from '../computers.ts';
import { usableEnvironment } from '../environments.ts';
import { isBusy } from '../local-targets.ts';
import { isScriptCurrent } from '../scripts/script-versions.ts';
import { createRun, type Order, snapshotOf } from './create-run.ts';
import { asOf } from './run-state.ts';
import { runView, shownRun } from './run-views.ts';

const path = '/api/projects/:projectId/automation-runs';
const conflict = 'api.error.webRun.conflict';
const mostListed = 50;

/**
 * Query values arrive as text and are turned into numbers here; without any, the first 100 events
 * are returned.
 */
const EventPage = z.object({
  afterSequence: z.coerce.number<string>().int().min(0).default(0),
  limit: z.coerce.number<string>().int().min(1).max(100).default(100),
});

export const webRunRoutes: Route[] = [
  get(
    path,
    { right: 'read', query: z.object({ recordId: Id, beforeId: Id.optional() }) },
    ({ project, query: { recordId, beforeId }, db, clock }): WebRunList => {
      const all = db.webRuns.where({ projectId: project.id, recordId });
      // Continues right after the run with that id. An id that is not in the list gives -1 + 1 = 0
      // and so the first page.
      const start = beforeId ? all.values('id').indexOf(beforeId) + 1 : 0;
      const runs = all.slice(start, mostListed);
      // With 120 runs and a start of 50, the page ends at 100, so there are more and the id of its
      // last run leads to the next page.
      const hasMore = start + runs.length < all.count();
      const nextBeforeId = hasMore ? (runs.at(-1)?.id ?? null) : null;
      return { runs: runs.map((run) => shownRun(db, clock, run)), nextBeforeId, hasMore };
    },
  ),

  post(
    path,
    { right: 'write', body: having(WebRunCreateRequest, 'captureEvidence'), once: conflict },
    ({ project, user, body, db, clock, headers }) => {
      mustBeAgentOf({ db, headers }, user, project);
      const { id: localTargetId } = provenTarget({ db, headers }, body.localTargetId);
      // Refuses while the computer is occupied; the claim asks again, since that can change while
      // the run waits.
      if (isBusy(db, localTargetId)) refuse(409, 'api.error.webRun.busy');
      const { idempotencyKey } = body;
      const origin = { requestedById: user.id, localTargetId, idempotencyKey };
      // The order is checked while the arguments are evaluated, so a refusal comes before any row
      // of the run is written.
      const run = createRun(db, clock, project, orderedAsSeen(db, project, body), origin);
      // Answers 202 because nothing has been executed yet.
      return new Answer(202, runView(db, clock, run));
    },
  ),

  get(`${path}/:runId`, { right: 'read', query: EventPage }, ({ project, params, query, db, clock }) =>
    runView(db, clock, db.webRuns.get(params.runId, project), query),
  ),

  get(`${path}/:runId/context`, { right: 'read' }, ({ project, user, params, db, clock }): WebRunContext => {
    const run = db.webRuns.get(params.runId, project);
    // Taken from the snapshot, so this shows the environment the run was started with, even if it
    // was edited since.
    const { source, environment } = snapshotOf(db, run);
    // The record id is null once the test record is gone, while the test case id still comes from
    // the snapshot.
    return {
      runId: run.id,
      canCancel: mayWrite(db, project, user) && !isTerminalWebRun(asOf(clock, run).status),
      recordId: db.testRecords.find(run.recordId)?.id ?? null,
      testCaseId: source.testCase.id,
      environment,
      scriptVersion: run.scriptVersion,
    };
  }),

  /** Ends what waits at once; the computer that runs it gets no further lease. */
  post(
    `${path}/:runId/cancel`,
    { right: 'write', body: WebRunCancelRequest, once: conflict },
    ({ project, params, body, db, clock }) => {
      const stored = db.webRuns.get(params.runId, project);
      // Uses the version as of now, the same one that shownRun gives to clients. A silent run
      // stored at version 3 is shown as 4, so 4 is what the caller has to expect.
      const { status, version } = asOf(clock, stored);
      if (version !== body.expectedVersion) refuse(409, conflict);
      // Cancelling twice, or after the end, is no error: the caller gets the run as it stands.
      if (status === 'CANCEL_REQUESTED' || isTerminalWebRun(status)) return runView(db, clock, stored);
      // A queued run has no computer to wait for and ends at once. A claimed one is only asked to
      // stop: its next heartbeat gets an expired lease, and it ends when the computer says so or
      // the stored lease runs out.
      const cancelled =
        status === 'QUEUED'
          ? ({ status: 'CANCELLED', errorCode: 'CANCELLED', completedAt: clock.iso() } as const)
          : ({ status: 'CANCEL_REQUESTED' } as const);
      return runView(db, clock, db.webRuns.change(stored, { ...cancelled, version: version + 1 }));
    },
  ),
];

/** What the user chose to run, as long as it still is what he saw. */
function orderedAsSeen(db: Records, project: Project, wanted: WebRunCreateRequest): Order {
  const record = db.testRecords.get(wanted.recordId, project);
  // Comes before the version checks, so a completed milestone is reported as such and not as
  // changed input.
  mustBeOpen(db, record.milestoneId, 'api.error.testRecord.milestoneCompleted');
  const script = db.webScripts.get(wanted.scriptId, project);
  const environment = usableEnvironment(db, project, script.environmentId);
  // The script must belong to the record's test case, and all versions must match what the user
  // saw; the definition's hash is checked besides the script's version.
  const isAsSeen =
    script.testCaseId === record.testCaseId &&
    script.version === wanted.expectedScriptVersion &&
    script.definitionHash === wanted.expectedScriptHash &&
    environment.version === wanted.expectedEnvironmentVersion &&
    record.statusVersion === wanted.expectedRecordVersion;
  // Matching versions are not enough: the script itself must also still be current.
  if (!isAsSeen || !isScriptCurrent(db, script)) refuse(409, 'api.error.webRun.inputChanged');
  return { record, script, environment, captureEvidence: wanted.captureEvidence };
}
