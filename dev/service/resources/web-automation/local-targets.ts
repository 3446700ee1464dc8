/*
 * Registers the computers that run web tests and takes their reports that a browser has been
 * cleaned up. Both routes identify the computer through provenTarget. Registration answers whether
 * it is still busy, which isBusy derives from its runs, and a cleanup report ends that state
 * through confirmCleanup.
 */
import {
  LocalTargetCleanup,
  LocalTargetRegistration,
} from '../../../../shared/contracts/web-runs/web-run-protocol.ts';
import { refuse } from '../../core/refusal.ts';
import { post, type Route } from '../../core/routes.ts';
import type { Records } from '../../records/records.ts';
import type { StoredWebRun } from '../../records/web-automation.ts';
import { mustBeAgentOf, provenTarget } from './computers.ts';
import { confirmCleanup } from './runs/run-state.ts';

export const localTargetRoutes: Route[] = [
  post(
    '/api/projects/:projectId/web-local-targets',
    { right: 'write', body: LocalTargetRegistration },
    ({ project, user, body: { localTargetId, ...evidence }, db, headers }) => {
      // Must come first, because provenTarget stores an unknown id with its secret, and only a
      // registered computer of the user should get that far here.
      mustBeAgentOf({ db, headers }, user, project);
      const { id } = provenTarget({ db, headers }, localTargetId);
      return { protocolVersion: 1, ...evidence, localTargetId: id, busy: isBusy(db, id) };
    },
  ),

  /** Asks for no user: a computer must be able to say that it is clean after a logout too. */
  post(
    '/api/web-automation/local-targets/:localTargetId/cleanup',
    { caller: 'anyone', body: LocalTargetCleanup },
    ({ params, body, db, clock, headers }) => {
      const { id: localTargetId } = provenTarget({ db, headers }, params.localTargetId);
      const runs = db.webRuns.where({ localTargetId, projectId: body.projectId }).all();
      const run = runs.find((known) => isMeant(known, body));
      // A report on a claimed run must match one. The other kind may concern a run that was never
      // stored, so it is confirmed even if nothing is found.
      if (!run && body.kind === 'CLAIMED') refuse(403, 'api.error.forbidden');
      if (run) confirmCleanup(db, clock, run);
      return { cleanupConfirmed: true };
    },
  ),
];

/** A browser of an earlier run may still be open there. */
export function isBusy(db: Records, localTargetId: string): boolean {
  // Holds all runs of the computer; the next line picks out those that have an execution token and
  // await cleanup.
  const unconfirmed = db.webRuns.where({ localTargetId }).all();
  return unconfirmed.some((run) => run.executionToken && !run.cleanupConfirmed);
}

/**
 * A claimed run needs both its id and its cleanup token to match; otherwise the idempotency key
 * identifies it.
 */
function isMeant(run: StoredWebRun, report: LocalTargetCleanup): boolean {
  return report.kind === 'CLAIMED'
    ? run.id === report.runId && run.cleanupToken === report.cleanupToken
    : run.idempotencyKey === report.idempotencyKey;
}
