/*
 * Takes in what an agent reports while it carries out an attempt: signs of life, step events, the
 * final verdict and the proof of cleanup. Heartbeats extend the lease and tell the agent about a
 * requested cancellation, while event reports fill the record and may end the attempt. Each report
 * must carry the attempt's current fencing token, so a holder from before the last claim cannot
 * write over its successor. Cleanup is kept apart from the verdict, because it is cleanup that
 * gives the device free.
 */
import { z } from 'zod';
import { StepEvent } from '../../../../../shared/contracts/mobile-runs/step-event.ts';
import type { Clock } from '../../../core/clock.ts';
import { Id } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { post, type Route } from '../../../core/routes.ts';
import type { Agent } from '../../../records/agents.ts';
import type { RunAttempt } from '../../../records/mobile-runs.ts';
import type { Records } from '../../../records/records.ts';
import { asOf, confirmCleanup, isOver, lease } from './attempts.ts';

const path = '/api/mobile-automation/attempts/:attemptId';
const conflict = 'api.error.mobileRun.retryConflict';
const fencingToken = z.int().min(1);

/**
 * At least one event is required even in a final report, and finalVerdict may be missing, which
 * endAttempt reads as NOT_EVALUATED.
 */
const Report = z.object({
  fencingToken,
  events: z.array(StepEvent).min(1).max(101),
  isFinal: z.boolean(),
  sessionCleanupConfirmed: z.boolean(),
  finalVerdict: z.enum(['PASSED', 'FAILED', 'BLOCKED', 'NOT_EVALUATED']).optional(),
  errorMessage: z.string().optional(),
  deviceUnavailableAfterCleanup: z.boolean().optional(),
});

const Cleanup = z.strictObject({
  agentId: Id,
  projectId: Id,
  runId: Id,
  fencingToken,
  sessionCleanupConfirmed: z.literal(true),
});

/** What a computer tells about the attempt that it was given. */
export const agentReportRoutes: Route[] = [
  post(
    `${path}/heartbeat`,
    { caller: 'agent', body: z.object({ fencingToken }) },
    ({ agent, params, body, db, clock }) => {
      // Judged by the clock, so a heartbeat that comes after leaseUntil finds the attempt over and
      // cannot bring it back.
      const attempt = asOf(clock, ownAttempt(db, agent, params.attemptId));
      if (isOver(attempt) || attempt.fencingToken !== body.fencingToken) {
        return { renewed: false, cancelRequested: false };
      }
      const cancelRequested = attempt.status === 'CANCEL_REQUESTED';
      // The first heartbeat sets startedAt and later ones keep it. The claim route relies on this
      // to tell an attempt that has begun from one that can be handed out again. A requested
      // cancellation has to survive the renewal, or the agent would be told of it only once.
      db.runAttempts.change(attempt, {
        status: cancelRequested ? 'CANCEL_REQUESTED' : 'RUNNING',
        startedAt: attempt.startedAt ?? clock.iso(),
        leaseUntil: clock.iso(lease),
      });
      return { renewed: true, cancelRequested };
    },
  ),

  /** Results are taken however late they come; an attempt that had timed out gets its verdict after all. */
  post(`${path}/events`, { caller: 'agent', body: Report }, ({ agent, params, body, db, clock }) => {
    // Read as stored, without asOf, so a lease that has run out does not stop late results.
    const attempt = ownAttempt(db, agent, params.attemptId);
    if (attempt.fencingToken !== body.fencingToken) refuse(409, conflict);
    // Events are kept before the final part, so they are added even when the attempt already has
    // its verdict.
    for (const event of body.events) keepEvent(db, attempt, event);
    if (!body.isFinal) return { acceptedEvents: body.events.length };

    // A verdict counts once; that no session is left may be proven later.
    const ended = attempt.completedAt ? attempt : endAttempt(db, clock, attempt, body);
    if (body.sessionCleanupConfirmed) confirmCleanup(db, clock, ended);
    const device = db.agentDevices.find(attempt.deviceId);
    if (device && body.deviceUnavailableAfterCleanup) {
      // A device in this state gets no further run, as a claim demands READY.
      db.agentDevices.change(device, { status: 'DISCONNECTED' });
    }
    return { acceptedEvents: body.events.length };
  }),

  /** Said by the owner, as the agent itself may no longer speak. */
  post(
    `${path}/revoked-cleanup`,
    { right: 'write', body: Cleanup },
    ({ user, params: { attemptId }, body: { sessionCleanupConfirmed: _, ...ids }, db, clock }) => {
      const attempt = db.runAttempts.find(attemptId);
      const run = db.mobileRuns.find(attempt?.runId);
      const isOwn = db.agents.find(ids.agentId)?.userId === user.id;
      // A wrong owner, agent or project looks the same as an attempt that does not exist. Only
      // after this does a wrong run or token count as a conflict.
      if (!attempt || !isOwn || attempt.agentId !== ids.agentId || run?.projectId !== ids.projectId) {
        return refuse(404, 'api.error.notFound');
      }
      if (run.id !== ids.runId || attempt.fencingToken !== ids.fencingToken) refuse(409, conflict);
      const { sessionCleanupConfirmedAt: cleanupConfirmedAt } = confirmCleanup(db, clock, attempt);
      return { attemptId, ...ids, cleanupRecorded: true, deviceReleased: true, cleanupConfirmedAt };
    },
  ),
];

/** The agent's own attempt; another one may have taken it over since. */
export function ownAttempt(db: Records, agent: Agent, id: string): RunAttempt {
  const attempt = db.runAttempts.find(id);
  return attempt?.agentId === agent.id ? attempt : refuse(404, 'api.error.notFound');
}

function keepEvent(db: Records, { id: attemptId }: RunAttempt, { eventId: id, ...event }: StepEvent): void {
  const known = db.stepEvents.find(id);
  // A repeated event is found by its id and is not added again, so an agent may resend a whole
  // batch. A new id with a sequence number already used in this attempt is a conflict, and so is a
  // known id that belongs to another attempt.
  const taken = known ?? db.stepEvents.where({ attemptId, sequence: event.sequence }).first();
  const isOther = taken && (taken.id !== id || taken.attemptId !== attemptId);
  if (event.attemptId !== attemptId || isOther) refuse(409, conflict);
  if (!known) db.stepEvents.add({ ...event, id });
}

function endAttempt(
  db: Records,
  clock: Clock,
  attempt: RunAttempt,
  { finalVerdict: verdict = 'NOT_EVALUATED', errorMessage }: z.infer<typeof Report>,
): RunAttempt {
  // Matters only without a judgement: NOT_EVALUATED after a requested cancellation gives
  // CANCELLED, otherwise ERROR. A verdict of FAILED still gives COMPLETED, since the status says
  // that the run reached a result and not that the result was good.
  const unjudged = attempt.status === 'CANCEL_REQUESTED' ? 'CANCELLED' : 'ERROR';
  return db.runAttempts.change(attempt, {
    status: verdict === 'NOT_EVALUATED' ? unjudged : 'COMPLETED',
    verdict,
    completedAt: clock.iso(),
    ...(errorMessage && { errorMessage }),
  });
}
