import type { Clock } from '../../../core/clock.ts';
import type { Agent } from '../../../records/agents.ts';
import type { AttemptStatus, MobileRun, RunAttempt } from '../../../records/mobile-runs.ts';
import type { Records } from '../../../records/records.ts';

/** How long an agent may say nothing; it means to speak every ten seconds. */
export const lease = 60_000;

const finished: readonly AttemptStatus[] = ['COMPLETED', 'ERROR', 'TIMED_OUT', 'CANCELLED'];

export const isOver = ({ status }: Pick<RunAttempt, 'status'>) => finished.includes(status);

/** The attempt as it stands at this moment: once its agent has fallen silent it is over. */
export function asOf(clock: Clock, attempt: RunAttempt): RunAttempt {
  const { status, leaseUntil = '' } = attempt;
  const isGoingOn = status === 'RUNNING' || status === 'CANCEL_REQUESTED';
  if (!isGoingOn || Date.parse(leaseUntil) > clock.now()) return attempt;
  return {
    ...attempt,
    status: status === 'RUNNING' ? 'TIMED_OUT' : 'CANCELLED',
    terminationReason: 'AGENT_SILENT',
  };
}

export function attemptsOf(db: Records, clock: Clock, run: MobileRun): RunAttempt[] {
  const attempts = db.runAttempts.where({ runId: run.id }).all();
  return attempts.map((attempt) => asOf(clock, attempt));
}

/** The one that a run's own state is read from; every run has one from the start. */
export function lastAttempt(db: Records, clock: Clock, run: MobileRun): RunAttempt {
  const attempt = attemptsOf(db, clock, run).at(-1);
  if (!attempt) throw new Error(`${run.id} has no attempt`);
  return attempt;
}

/** Notes that no session of the attempt is left, which gives its device free. */
export function confirmCleanup(db: Records, clock: Clock, attempt: RunAttempt): RunAttempt {
  const device = db.agentDevices.find(attempt.deviceId);
  if (device?.activeAttemptId === attempt.id) db.agentDevices.change(device, { activeAttemptId: null });
  if (attempt.sessionCleanupConfirmedAt) return attempt;
  return db.runAttempts.change(attempt, { sessionCleanupConfirmedAt: clock.iso() });
}

/** Nobody speaks for what this agent was given any more, and nobody takes what waits for it. */
export function endAttemptsOf(db: Records, clock: Clock, { id: agentId }: Agent): void {
  const end = { terminationReason: 'AGENT_REVOKED', completedAt: clock.iso() };
  const devices = db.agentDevices.where({ agentId }).values('id');
  for (const attempt of db.runAttempts.where({ status: 'QUEUED', requestedDeviceId: devices }).all()) {
    db.runAttempts.change(attempt, { ...end, status: 'CANCELLED' });
  }
  const underWay = ['PREPARING', 'RUNNING', 'CANCEL_REQUESTED'] as const;
  for (const attempt of db.runAttempts.where({ status: underWay, agentId }).all()) {
    const ended = db.runAttempts.change(attempt, { ...end, status: 'ERROR' });
    if (!attempt.startedAt) confirmCleanup(db, clock, ended);
  }
}
