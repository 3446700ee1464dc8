import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { Adb } from '../android/adb.ts';
import { listAndroidDevices } from '../android/list-android-devices.ts';
import { readEmulatorName } from '../android/read-emulator-name.ts';

export type RunningEmulator = { avdName: string; device: DeviceInfo };

/** The running emulators and their images' names. One that just starts or ends tells no name and is left out. */
export async function runningEmulators(adb: Adb, signal?: AbortSignal): Promise<RunningEmulator[]> {
  const devices = await listAndroidDevices(adb, signal);
  const emulators = devices.filter(({ deviceId }) => /^emulator-\d+$/.test(deviceId));
  const named = await Promise.allSettled(
    emulators.map(async (device) => ({
      avdName: await readEmulatorName(adb, device.deviceId, signal),
      device,
    })),
  );
  return named.flatMap((reading) => (reading.status === 'fulfilled' ? reading.value : []));
}
