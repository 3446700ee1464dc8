/*
 * Checks the device and the app that a run asks for, and stores runs with their attempts. The two
 * checks refuse on their own but are not made by the queueing functions, so a caller has to make
 * them first. A run is added before its first attempt, since the attempt carries the id of the
 * run.
 */
import { executionTargetFor } from '../../../../../shared/contracts/mobile-runs/execution-targets.ts';
import type { MobileScenario } from '../../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { refuse } from '../../../core/refusal.ts';
import type { New } from '../../../core/table.ts';
import type { AgentDevice } from '../../../records/agents.ts';
import type { MobileRun, RunAttempt } from '../../../records/mobile-runs.ts';
import type { User } from '../../../records/people.ts';
import type { Project } from '../../../records/projects.ts';
import type { Records } from '../../../records/records.ts';

/** A device that may run a scenario of this project for its owner. */
export function ownDevice(
  db: Records,
  user: User,
  project: Project,
  id: string,
  platform: MobileScenario['platform'],
): AgentDevice {
  const device = db.agentDevices.find(id);
  // A device that does not exist and one that belongs to somebody else get the same 404, so the
  // answer does not tell them apart.
  const agent = db.agents.find(device?.agentId);
  if (!device || agent?.userId !== user.id) return refuse(404, 'api.error.notFound');
  if (agent.revoked || !agent.allowedProjects.includes(project.id)) refuse(403, 'api.error.forbidden');
  // Only the stored platform is lowercased, so ANDROID on the device fits android in the scenario.
  const isOtherPlatform = device.platform.toLowerCase() !== platform;
  return isOtherPlatform ? refuse(400, 'api.error.mobileAgent.deviceInputInvalid') : device;
}

/** Only the app that the project is tested on may be driven. */
export function mustHaveTarget(project: Project, { platform, appId }: MobileScenario): void {
  if (executionTargetFor(project, platform) !== appId) {
    refuse(409, 'api.error.project.executionTargetMissing');
  }
}

export function queueRun(db: Records, user: { id: string }, fields: New<MobileRun>): MobileRun {
  const run = db.mobileRuns.add(fields);
  queueAttempt(db, user, run, run.targetDeviceId);
  return run;
}

export function queueAttempt(
  db: Records,
  user: { id: string },
  run: MobileRun,
  requestedDeviceId: string,
  former?: RunAttempt,
): RunAttempt {
  // Without a former attempt the number is 0 + 1 = 1; a retry of attempt 2 gets number 3 and
  // points back to it.
  return db.runAttempts.add({
    runId: run.id,
    attemptNumber: (former?.attemptNumber ?? 0) + 1,
    status: 'QUEUED',
    requestedById: user.id,
    requestedDeviceId,
    ...(former && { retryOfAttemptId: former.id }),
    fencingToken: 0,
    sessionCleanupConfirmedAt: null,
  });
}
