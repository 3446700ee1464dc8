import { isAndroidExecutionDevice } from '../../../shared/contracts/mobile-runs/execution-device.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import type { Adb } from './adb.ts';
import { listAndroidDevices } from './list-android-devices.ts';

/** Fails unless the device is connected, ready and one that automation may drive. */
export async function requireExecutionDevice(adb: Adb, deviceId: string, signal: AbortSignal): Promise<void> {
  const devices = await listAndroidDevices(adb, signal);
  const device = devices.find((candidate) => candidate.deviceId === deviceId);
  if (device?.status !== 'READY' || !isAndroidExecutionDevice({ ...device, deviceKey: deviceId }))
    throw new DeviceCommandError('FAILED');
}
