import {
  ANDROID_HELPER_PACKAGES,
  HelperDeviceId,
  HelperInventory,
} from '../../../shared/contracts/devices/android-helpers.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import { type Adb, readingBytes } from './adb.ts';
import { hasPackage } from './has-package.ts';
import { requireExecutionDevice } from './require-execution-device.ts';

const inventoryMs = 20_000;

/** Finds out which helper apps a device has. The device must stay connected all the while. */
export async function readHelperInventory(
  adb: Adb,
  deviceId: string,
  callerSignal?: AbortSignal,
): Promise<HelperInventory> {
  if (!HelperDeviceId.safeParse(deviceId).success) throw new DeviceCommandError('FAILED');
  const signal = joinSignals(callerSignal, timeLimit(inventoryMs));
  const shell = (...args: string[]) => {
    signal.throwIfAborted();
    return adb(['-s', deviceId, 'shell', ...args], { signal, maxBytes: readingBytes });
  };

  await requireExecutionDevice(adb, deviceId, signal);
  const helpers = [];
  for (const packageName of ANDROID_HELPER_PACKAGES) {
    const installed = await hasPackage(adb, deviceId, packageName, signal);
    const version = installed
      ? readVersion(await shell('dumpsys', 'package', packageName))
      : { versionName: null, versionCode: null };
    helpers.push({ packageName, installed, ...version });
  }
  await requireExecutionDevice(adb, deviceId, signal);

  const inventory = HelperInventory.safeParse({ deviceId, helpers });
  if (!inventory.success) throw new DeviceCommandError('INVALID_OUTPUT');
  return inventory.data;
}

function readVersion(dump: string) {
  const versionName = /^\s*versionName=(.*)$/m.exec(dump)?.[1]?.trim();
  return {
    versionName: versionName && versionName !== 'null' ? versionName : null,
    versionCode: /(?<!\S)versionCode=(\d{1,20})(?!\S)/.exec(dump)?.[1] ?? null,
  };
}
