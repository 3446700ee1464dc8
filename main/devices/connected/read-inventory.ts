/*
 * Reads both platforms side by side and joins the results, Android first. A failed listing becomes
 * an error entry, so it can't take the other platform's devices with it.
 */
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { iosSessionFailureCodeOf } from '../../../shared/contracts/devices/ios-session-start-error.ts';
import type { InventoryError } from '../../../shared/contracts/devices/runner-diagnostics.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';

/** One reading of the devices of both platforms; a platform that failed stands among the errors. */
export type InventorySnapshot = { devices: DeviceInfo[]; errors: InventoryError[] };

type DeviceList = { listDevices(): Promise<DeviceInfo[]> };

export async function readInventory(android: DeviceList, ios: DeviceList): Promise<InventorySnapshot> {
  const readings = await Promise.all([read('android', android), read('ios', ios)]);
  return {
    devices: readings.flatMap(({ devices }) => devices),
    errors: readings.flatMap(({ errors }) => errors),
  };
}

async function read(platform: MobilePlatform, list: DeviceList): Promise<InventorySnapshot> {
  try {
    const devices = await list.listDevices();
    // The first device with a failure code speaks for its platform: several such devices give one
    // error, and all devices stay in the list.
    const hindered = devices.find(({ iosSessionFailureCode }) => iosSessionFailureCode);
    const errors = hindered ? [toInventoryError(platform, undefined, hindered.iosSessionFailureCode)] : [];
    return { devices, errors };
  } catch (error) {
    return { devices: [], errors: [toInventoryError(platform, error)] };
  }
}

/**
 * Without a third argument the iOS code is looked up from the error. The call for a hindered
 * device passes the code itself and no error, which makes the general code FAILED.
 */
export function toInventoryError(
  platform: MobilePlatform,
  error: unknown,
  iosSessionFailureCode = iosSessionFailureCodeOf(error),
): InventoryError {
  const code = error instanceof DeviceCommandError ? error.code : 'FAILED';
  return { platform, code, ...(iosSessionFailureCode && { iosSessionFailureCode }) };
}
