/*
 * Hands queued runs to the agent that asks on behalf of one of its devices. A claim passes through
 * the reasons that keep a device busy, then looks for an attempt it was already given, and only
 * then searches the queue. A successful claim ties device and attempt to each other, raises the
 * fencing token and starts the lease that heartbeats later extend. When there is nothing to give,
 * the answer names the reason instead of failing.
 */
import { z } from 'zod';
import type { Clock } from '../../../core/clock.ts';
import { post, type Route } from '../../../core/routes.ts';
import type { Agent, AgentDevice } from '../../../records/agents.ts';
import type { MobileRun, RunAttempt } from '../../../records/mobile-runs.ts';
import type { Records } from '../../../records/records.ts';
import { explorationOn } from '../discovery/phone-hold.ts';
import { confirmCleanup, lease } from './attempts.ts';
import { refusalOf } from './runs.ts';

const Claim = z.object({
  deviceKey: z.string(),
  platform: z.enum(['ANDROID', 'IOS']),
  supportedExecutionVersions: z.array(z.int()).min(1),
});

/** Gives a waiting run to the computer that its device is connected to. */
export const claimRoute: Route = post(
  '/api/mobile-automation/agent/claim',
  { caller: 'agent', body: Claim },
  ({ agent, body: { deviceKey, platform, supportedExecutionVersions }, db, clock }) => {
    const device = db.agentDevices.where({ agentId: agent.id, deviceKey, platform }).first();
    if (device?.status !== 'READY') return { claimed: false, reason: 'DEVICE_NOT_READY' };
    const leases = db.inspectLeases.where({ deviceId: device.id }).all();
    // Lapsed leases are only passed over here; opening a new inspection is what removes them.
    if (leases.some(({ expiresAt }) => Date.parse(expiresAt) > clock.now())) {
      return { claimed: false, reason: 'DEVICE_BUSY_INSPECTING' };
    }
    if (explorationOn({ db, clock }, device.id)) return { claimed: false, reason: 'DISCOVERY_ACTIVE' };
    // Has to come before the queue: the device remembers a single active attempt, and taking a new
    // one first would lose sight of the old.
    const unheard = takeBack(db, clock, device);
    if (unheard === 'RUNNING') return { claimed: false, reason: 'DEVICE_HAS_UNCLEANED_ATTEMPT' };
    const found = unheard ?? nextWaiting(db, clock, agent, device, supportedExecutionVersions);
    if (!found) return { claimed: false, reason: 'NO_QUEUED_RUNS' };

    const { run, attempt } = found;
    db.agentDevices.change(device, { activeAttemptId: attempt.id });
    // The token rises even when the same attempt is given again. If the lost reply carried 1, this
    // one carries 2, and reports with 1 are turned down from now on.
    const { id: attemptId, fencingToken } = db.runAttempts.change(attempt, {
      status: 'PREPARING',
      agentId: agent.id,
      deviceId: device.id,
      fencingToken: attempt.fencingToken + 1,
      leaseUntil: clock.iso(lease),
    });
    const { id: runId, projectId, scenarioSnapshot } = run;
    const scenario = { ...scenarioSnapshot, runId, attemptId };
    return { claimed: true, runId, attemptId, projectId, fencingToken, scenario };
  },
);

type Waiting = { run: MobileRun; attempt: RunAttempt };

/** What the device was given and nobody began: the reply to that claim was lost, so it is given again. */
function takeBack(db: Records, clock: Clock, device: AgentDevice): Waiting | 'RUNNING' | undefined {
  const attempt = db.runAttempts.find(device.activeAttemptId);
  const run = db.mobileRuns.find(attempt?.runId);
  if (!attempt || !run) return undefined;
  // Once begun, a session may still be open on the device, whatever the attempt's status. The
  // device stays blocked until confirmCleanup clears its activeAttemptId.
  if (attempt.startedAt) return 'RUNNING';
  if (attempt.status === 'PREPARING') return { run, attempt };
  // Never begun and no longer PREPARING, for instance because cancellation was requested. There is
  // no session to wait for, so the device is freed at once and the same claim goes on to the
  // queue.
  confirmCleanup(
    db,
    clock,
    db.runAttempts.change(attempt, { status: 'CANCELLED', completedAt: clock.iso() }),
  );
  return undefined;
}

function nextWaiting(
  db: Records,
  clock: Clock,
  agent: Agent,
  device: AgentDevice,
  versions: number[],
): Waiting | undefined {
  const queue = db.runAttempts.where({ status: 'QUEUED', requestedDeviceId: device.id }).by('createdAt');
  for (const attempt of queue.all()) {
    const run = db.mobileRuns.find(attempt.runId);
    const version = db.scenarioVersions.find(run?.scenarioVersionId);
    const isFitting =
      run &&
      agent.allowedProjects.includes(run.projectId) &&
      versions.includes(run.scenarioSnapshot.protocolVersion);
    // Such an attempt stays QUEUED, as another claim with other versions or project rights may
    // still fit it.
    if (!isFitting || !version) continue;
    // A trial of a single step goes ahead without the eligibility check. Other runs that no longer
    // pass are cancelled here, so they do not hold up the ones behind them.
    if (run.trialStepId || !refusalOf(db, version, run.purpose)) return { run, attempt };
    db.runAttempts.change(attempt, {
      status: 'CANCELLED',
      terminationReason: 'SCENARIO_ELIGIBILITY_CHANGED',
      completedAt: clock.iso(),
    });
  }
  return undefined;
}
