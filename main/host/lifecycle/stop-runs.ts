import type { RunCancelReply } from '../../../shared/contracts/discovery/run-cancel-reply.ts';
import type { DeviceBridge } from '../ports/device-ports.ts';
import type { WebRunService } from '../ports/web-run-ports.ts';
import type { DesktopServices } from '../services/desktop-services.ts';

type StoppableServices = {
  webRunService: Pick<WebRunService, 'stop' | 'hasPending'>;
  deviceBridge: Pick<DeviceBridge, 'emergencyStop' | 'cancelActiveRun'>;
  desktopServices: Pick<DesktopServices, 'stopExecution'>;
};

/** Stops everything that acts on a device or a browser; the session and the application stay. */
export async function emergencyStopAll({
  webRunService,
  deviceBridge,
  desktopServices,
}: StoppableServices): Promise<{ success: boolean; timestamp: number }> {
  const webRunStop = webRunService.stop();
  const { timestamp } = deviceBridge.emergencyStop();
  const [webRun, execution] = await Promise.all([webRunStop, desktopServices.stopExecution()]);
  return { success: execution.stopped && webRun.cleanupConfirmed, timestamp };
}

/** Stops what runs at the user's request and tells whether that is certain. */
export async function cancelRun({
  webRunService,
  deviceBridge,
  desktopServices,
}: StoppableServices): Promise<RunCancelReply> {
  const hadWebRun = webRunService.hasPending();
  const webRunStop = webRunService.stop();
  const { message } = deviceBridge.cancelActiveRun();
  const [webRun, execution] = await Promise.all([webRunStop, desktopServices.stopExecution()]);
  const cancelled = execution.hadExecution || hadWebRun;
  const stopConfirmed = execution.stopped && webRun.cleanupConfirmed;
  return { cancelled, message, stopConfirmed, messageKey: stopMessage(cancelled, stopConfirmed) };
}

function stopMessage(cancelled: boolean, stopConfirmed: boolean): RunCancelReply['messageKey'] {
  if (!stopConfirmed) return 'desktopExecution.stopUnconfirmed';
  return cancelled ? 'desktopExecution.stopRequested' : 'desktopExecution.noActiveExecution';
}
