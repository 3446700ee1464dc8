import { IosSigningNotConfiguredError } from '../../../../shared/contracts/devices/ios-signing-not-configured-error.ts';
import type { ExecutionCredential } from '../../../core/agent/agent-credential.ts';
import { normalizeDeviceInventory, postDeviceInventory } from '../../../core/agent/device-inventory.ts';
import type { DeviceBridge } from '../../connected/device-bridge.ts';
import { type EmulatorAccess, findEmulatorObstacle } from './find-emulator-obstacle.ts';
import { prepareServer, type ServerAccess } from './prepare-server.ts';
import { blocked, type WorkerCycleResult, waitingFor } from './worker-cycle-result.ts';
import type { WorkerSelection } from './worker-selection.ts';

type Options = ServerAccess & {
  deviceBridge: EmulatorAccess['deviceBridge'] & Pick<DeviceBridge, 'listDevices'>;
  claimMemory: EmulatorAccess['claimMemory'];
  credential: ExecutionCredential;
  selection: WorkerSelection;
  signal: AbortSignal;
  /** Fails for an iPhone whose helper apps cannot be signed. */
  resolveIosTarget: (signal: AbortSignal) => Promise<unknown>;
};

/** Tells the server what is connected, and returns what keeps the selected device from taking a run. */
export async function findObstacle({
  deviceBridge,
  claimMemory,
  credential,
  selection,
  signal,
  resolveIosTarget,
  ...server
}: Options): Promise<WorkerCycleResult | undefined> {
  const { deviceId, platform } = selection;
  const devices = await deviceBridge.listDevices();
  signal.throwIfAborted();
  await postDeviceInventory(credential, normalizeDeviceInventory(devices, deviceId), signal);
  const isReady = devices.some(
    (device) => device.deviceId === deviceId && device.platform === platform && device.status === 'READY',
  );
  if (!isReady) return waitingFor('DEVICE_NOT_READY');
  const obstacle = await findEmulatorObstacle({ deviceBridge, claimMemory }, selection, signal);
  if (obstacle) return obstacle;
  if (platform === 'ios') {
    try {
      await resolveIosTarget(signal);
    } catch (error) {
      if (error instanceof IosSigningNotConfiguredError) return blocked('IOS_SIGNING_NOT_CONFIGURED');
      throw error;
    }
  }
  return prepareServer(server, platform, signal);
}
