import { IosSigningNotConfiguredError } from '../../../../shared/contracts/devices/ios-signing-not-configured-error.ts';
import type { WorkerBlockedReason } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import type { ExecutionCredential } from '../../../core/agent/agent-credential.ts';
import { normalizeDeviceInventory, postDeviceInventory } from '../../../core/agent/device-inventory.ts';
import type { DeviceBridge } from '../../connected/device-bridge.ts';
import { readServerStatus } from '../../connected/read-server-status.ts';
import type { WorkerSelection } from './worker-selection.ts';

const statusLimitMs = 1000;

type Options = {
  deviceBridge: Pick<DeviceBridge, 'listDevices'>;
  automationServer: string;
  credential: ExecutionCredential;
  selection: WorkerSelection;
  signal: AbortSignal;
  /** Fails for an iPhone whose helper apps cannot be signed. */
  resolveIosTarget: (signal: AbortSignal) => Promise<unknown>;
};

/** Tells the server what is connected, and returns what keeps the selected device from taking a run. */
export async function findObstacle({
  deviceBridge,
  automationServer,
  credential,
  selection: { deviceId, platform },
  signal,
  resolveIosTarget,
}: Options): Promise<WorkerBlockedReason | undefined> {
  const devices = await deviceBridge.listDevices();
  signal.throwIfAborted();
  await postDeviceInventory(credential, normalizeDeviceInventory(devices), signal);
  const isReady = devices.some(
    (device) => device.deviceId === deviceId && device.platform === platform && device.status === 'READY',
  );
  if (!isReady) return 'DEVICE_NOT_READY';
  if (platform === 'ios') {
    try {
      await resolveIosTarget(signal);
    } catch (error) {
      if (error instanceof IosSigningNotConfiguredError) return 'IOS_SIGNING_NOT_CONFIGURED';
      throw error;
    }
  }
  const server = await readServerStatus(automationServer, { timeoutMs: statusLimitMs, signal });
  return server.isReady ? undefined : 'APPIUM_UNAVAILABLE';
}
