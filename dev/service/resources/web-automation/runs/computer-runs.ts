/*
 * Lets the computer that executes a run claim it, keep it alive and report events. A claim turns a
 * queued run into PREPARING, stores the tokens and hands over the frozen snapshot with a deadline
 * and a first lease. Heartbeats and ordinary event batches then lengthen the lease, though not
 * past the deadline. A computer that stops calling lets its lease run out, and the run is then
 * read as over.
 */
import { z } from 'zod';
import {
  type WebRunAck,
  WebRunClaim,
  WebRunEventBatch,
  type WebRunGrant,
} from '../../../../../shared/contracts/web-runs/web-run-protocol.ts';
import { refuse } from '../../../core/refusal.ts';
import { post, type Route } from '../../../core/routes.ts';
import type { ServiceContext } from '../../../core/service-context.ts';
import type { StoredWebRun } from '../../../records/web-automation.ts';
import { claimedRun, mustBeAgentOf, provenTarget } from '../computers.ts';
import { isBusy } from '../local-targets.ts';
import { snapshotOf } from './create-run.ts';
import { keepEvent, lastSequence } from './run-events.ts';
import { asOf } from './run-state.ts';

const path = '/api/projects/:projectId/automation-runs/:runId';

/** What a computer needs before and after the script itself. */
const startAndEnd = 60_000;

/** How the desktop that runs a test speaks of it. */
export const computerRunRoutes: Route[] = [
  post(
    `${path}/claim`,
    { right: 'write', body: WebRunClaim, once: 'api.error.webRun.conflict' },
    ({ project, user, params, body, headers, ...context }): WebRunGrant => {
      const { db, clock } = context;
      mustBeAgentOf({ db, headers }, user, project);
      const run = db.webRuns.get(params.runId, project);
      const target = provenTarget({ db, headers }, run.localTargetId);
      const { executionToken, cleanupToken } = body;
      // The header has to repeat the execution token from the body, or the claim is refused.
      if (headers['x-vostrel-run-proof'] !== executionToken) refuse(403, 'api.error.webRun.nativeRequired');
      // Goes by the run as of now, not by its row: one that waited longer than its claim time
      // still says QUEUED in the store but reads as CANCELLED.
      if (asOf(clock, run).status !== 'QUEUED') refuse(409, 'api.error.webRun.stopped');
      if (isBusy(db, target.id)) refuse(409, 'api.error.webRun.busy');

      const snapshot = snapshotOf(db, run);
      // The script's own time limit plus the minute around it: a limit of 300,000 ms puts the
      // deadline 360 seconds from now.
      const deadlineAt = clock.iso(snapshot.script.definition.limits.runTimeoutMs + startAndEnd);
      const { leaseExpiresAt } = db.webRuns.change(run, {
        status: 'PREPARING',
        version: run.version + 1,
        executionToken,
        cleanupToken,
        deadlineAt,
        leaseExpiresAt: nextLease(context, deadlineAt),
      });
      // The computer knows steps by their script ids but has to report them by their row ids, so
      // it gets a map from one to the other.
      const steps = db.webSteps.where({ runId: run.id }).all();
      return {
        serverTime: clock.iso(),
        runId: run.id,
        inputHash: run.inputHash,
        snapshot,
        stepIds: Object.fromEntries(steps.map(({ id, scriptStepId }) => [scriptStepId, id])),
        deadlineAt,
        leaseExpiresAt,
        acknowledgedClientSequence: 0,
        replayed: false,
      };
    },
  ),

  post(
    `${path}/heartbeat`,
    { right: 'write', body: z.strictObject({}) },
    ({ project, user, params, headers, ...context }) =>
      acknowledge(context, claimedRun({ db: context.db, headers }, user, project, params.runId)),
  ),

  /** Open after the end too: what happened counts, however late it is told. */
  post(
    `${path}/events`,
    { right: 'write', body: WebRunEventBatch },
    ({ project, user, params, body, headers, ...context }): WebRunAck => {
      const { db, clock } = context;
      const recovered = body.recovery === true;
      // Each event is applied to the run that the one before it returned, in the order of the
      // batch. Starting each from the first run would lose status and version changes in between.
      const run = body.events.reduce(
        (known, event) => keepEvent(db, clock, known, event, recovered),
        claimedRun({ db, headers }, user, project, params.runId),
      );
      // Recovered events are kept, but they never lengthen the lease, and the answer tells the
      // computer not to go on executing.
      if (!recovered) return acknowledge(context, run);
      return { ...ackOf(context, run, null), continueExecution: false, metadataOnly: true };
    },
  ),
];

/** Lengthens the lease, unless it ran out or somebody cancelled the run: then its computer has to stop. */
function acknowledge(context: ServiceContext, run: StoredWebRun): WebRunAck {
  const { db, clock } = context;
  // A lease that has run out is not revived, even if the computer calls again a moment later.
  const mayGoOn = run.status !== 'CANCEL_REQUESTED' && Date.parse(run.leaseExpiresAt) > clock.now();
  if (!mayGoOn) {
    // Returns a lease that ends at the server's present time, so it is over on arrival. The stored
    // lease stays as it was.
    const ack = ackOf(context, run, null);
    return { ...ack, leaseExpiresAt: ack.serverTime };
  }
  const leaseExpiresAt = nextLease(context, run.deadlineAt);
  // Leaves the run's version alone, so a heartbeat does not spoil the expected version of somebody
  // about to cancel.
  db.webRuns.change(run, { leaseExpiresAt });
  return ackOf(context, run, leaseExpiresAt);
}

/**
 * Reports the highest stored sequence, from which the computer can tell which events it need not
 * send again.
 */
function ackOf({ db, clock }: ServiceContext, run: StoredWebRun, leaseExpiresAt: string | null): WebRunAck {
  return {
    serverTime: clock.iso(),
    runId: run.id,
    acknowledgedClientSequence: lastSequence(db, run),
    continueExecution: true,
    leaseExpiresAt,
    deadlineAt: run.deadlineAt ?? run.leaseExpiresAt,
  };
}

function nextLease({ clock, webRunLease }: ServiceContext, deadlineAt: string | null): string {
  const lease = clock.iso(webRunLease);
  // Compares the ISO times as text, which matches their order in time as long as both have the
  // same format. A deadline of 10:05:00 cuts a lease until 10:05:30 short.
  return deadlineAt && deadlineAt < lease ? deadlineAt : lease;
}
