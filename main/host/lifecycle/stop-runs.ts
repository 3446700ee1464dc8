import type { RunCancelReply } from '../../../shared/contracts/channels/run-cancel-reply.ts';
import type { ExecutionStop } from '../../core/agent/agent-executions.ts';
import { settleAll } from '../../core/cancellation/settle-all.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';
import type { DesktopServices } from '../services/desktop-services.ts';

/*
 * These functions never fail: a web run that cannot be ended must not keep the user from signing in or out, from
 * giving the agent up, or from stopping the rest.
 */

type UserRuns = {
  webRunService: Pick<WebRunService, 'stop'>;
  deviceBridge: Pick<DeviceBridge, 'onLogout'>;
};

/** Ends what was begun in the user's name, before that changes hands. Answers what could not be ended. */
export function endUserRuns({ webRunService, deviceBridge }: UserRuns): Promise<unknown[]> {
  return settleAll(
    () => webRunService.stop(),
    () => deviceBridge.onLogout(),
  );
}

type StoppableServices = {
  webRunService: Pick<WebRunService, 'stop' | 'hasPending'>;
  deviceBridge: Pick<DeviceBridge, 'emergencyStop' | 'cancelActiveRun'>;
  desktopServices: Pick<DesktopServices, 'stopExecution'>;
};

/** Stops everything that acts on a device or a browser; the session and the application stay. */
export async function emergencyStopAll(
  services: StoppableServices,
): Promise<{ success: boolean; timestamp: number }> {
  const { devices, stopped } = await stopRuns(services, () => services.deviceBridge.emergencyStop());
  return { success: stopped, timestamp: devices?.timestamp ?? Date.now() };
}

/** Stops what runs at the user's request and tells whether that is certain. */
export async function cancelRun(services: StoppableServices): Promise<RunCancelReply> {
  const hadWebRun = services.webRunService.hasPending();
  const run = await stopRuns(services, () => services.deviceBridge.cancelActiveRun());
  const cancelled = run.hadExecution || hadWebRun;
  return {
    cancelled,
    message: run.devices?.message ?? '',
    stopConfirmed: run.stopped,
    messageKey: stopMessage(cancelled, run.stopped),
  };
}

/** Begins all stops at once. One that fails leaves something behind that may still run. */
async function stopRuns<Devices>(
  { webRunService, desktopServices }: StoppableServices,
  stopDevices: () => Devices,
): Promise<ExecutionStop & { devices: Devices | undefined }> {
  const [webRun, devices, execution] = await Promise.all([
    resultOf(() => webRunService.stop()),
    resultOf(stopDevices),
    resultOf(() => desktopServices.stopExecution()),
  ]);
  const { hadExecution, stopped } = execution ?? { hadExecution: true, stopped: false };
  const isOver = stopped && devices !== undefined && webRun?.cleanupConfirmed === true;
  return { devices, hadExecution, stopped: isOver };
}

/** `undefined` when the step failed. */
async function resultOf<Result>(step: () => Result | Promise<Result>): Promise<Result | undefined> {
  try {
    return await step();
  } catch {
    return undefined;
  }
}

function stopMessage(cancelled: boolean, stopConfirmed: boolean): RunCancelReply['messageKey'] {
  if (!stopConfirmed) return 'desktopExecution.stopUnconfirmed';
  return cancelled ? 'desktopExecution.stopRequested' : 'desktopExecution.noActiveExecution';
}
