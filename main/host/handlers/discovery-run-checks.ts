/*
 * Answers two questions about a run: whether the signed-in user owns it, which the server decides,
 * and what the device is called, which the computer looks up. Each has its own time limit, so a
 * silent server or device does not keep the caller waiting for good.
 */
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryRunRef } from '../../../shared/contracts/discovery/discovery-requests.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import type { DiscoveryUserAccess } from '../../discovery/service/discovery-user-access.ts';

const ownershipMs = 15_000;
const deviceNameMs = 5_000;

type DiscoveryRunChecksOptions = {
  createDiscoveryUserControl: DiscoveryUserAccess['createDiscoveryUserControl'];
  deviceBridge: Pick<DeviceBridge, 'listAndroidDevices'>;
};

/** What the guard of the exploration asks the server and the computer about a run. */
export function createDiscoveryRunChecks({
  createDiscoveryUserControl,
  deviceBridge,
}: DiscoveryRunChecksOptions) {
  return {
    /** Fails unless the server says that the signed-in user owns the run. */
    async authorizeRun(run: DiscoveryRunRef): Promise<void> {
      const signal = timeLimit(ownershipMs);
      // The control is made for this one question and disposed of in `finally`, also when the read
      // fails or the user is not the owner.
      const control = createDiscoveryUserControl(run, signal);
      try {
        const { isOwner } = await control.readRun(run, signal);
        if (!isOwner) throw new DiscoveryContractError('FORBIDDEN');
      } finally {
        control.dispose();
      }
    },

    async describeDevice(deviceKey: string): Promise<string | undefined> {
      const devices = await deviceBridge.listAndroidDevices(timeLimit(deviceNameMs));
      // A device that is no longer connected gives `undefined`, but a listing that fails rejects.
      return devices.find(({ deviceId }) => deviceId === deviceKey)?.model;
    },
  };
}
