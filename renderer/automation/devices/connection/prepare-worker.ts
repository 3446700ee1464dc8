import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { WorkerStartRequest } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import { AutomationConsentCancelledError } from '../../../core/data/computer/ask-automation-consent.ts';
import { desktopWorkerClient } from '../../../core/data/computer/worker-client.ts';
import { RequestFailure } from '../../../core/transport/request-failure.ts';
import { type DevicePreparation, prepareDeviceWork } from '../engine/prepare-device-work.ts';

const reasons = {
  ENGINE_UNAVAILABLE: 'desktopWorker.blocked.appium',
  BUSY: 'desktopRun.noAgent',
} as const satisfies Record<string, MessageKey>;

/**
 * Makes sure that the worker can serve a device, before a run is queued for it: starts the engine and asks the user
 * to allow the work. Null when the worker serves the device already.
 */
export async function prepareWorker(
  projectId: string,
  device: DeviceInfo,
  preparation: DevicePreparation,
): Promise<WorkerStartRequest | null> {
  const { status, deviceId } = await desktopWorkerClient.getState();
  const isServed = (status === 'polling' || status === 'running') && deviceId === device.deviceId;
  if (!isServed) {
    const readiness = await prepareDeviceWork(projectId, device, preparation);
    if (readiness === 'declined') throw new AutomationConsentCancelledError();
    if (readiness !== 'ready') {
      throw new RequestFailure('Device not ready', { status: 409, data: { messageKey: reasons[readiness] } });
    }
  }
  return desktopWorkerClient.prepareStart(device);
}
