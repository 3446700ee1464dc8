import type { DeviceInfo, DeviceStatus } from '../../../shared/contracts/devices/device-info.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import type { Adb } from './adb.ts';

const heading = 'List of devices attached';

const statuses = new Map<string | undefined, DeviceStatus>([
  ['device', 'READY'],
  ['unauthorized', 'UNAUTHORIZED'],
  ['offline', 'OFFLINE'],
  ['recovery', 'OFFLINE'],
  ['sideload', 'OFFLINE'],
  ['bootloader', 'OFFLINE'],
  ['rescue', 'OFFLINE'],
  ['host', 'OFFLINE'],
  ['detached', 'OFFLINE'],
  ['connecting', 'OFFLINE'],
  ['authorizing', 'OFFLINE'],
]);

export async function listAndroidDevices(adb: Adb, signal?: AbortSignal): Promise<DeviceInfo[]> {
  signal?.throwIfAborted();
  return parseAdbDevices(await adb(['devices', '-l'], { signal }));
}

/** Reads `adb devices -l`. A line that cannot be read is left out, as it must not hide the other devices. */
export function parseAdbDevices(text: string): DeviceInfo[] {
  const lines = text.split('\n').map((line) => line.trim());
  if (!lines.includes(heading)) throw new DeviceCommandError('INVALID_OUTPUT');
  const devices = new Map<string, DeviceInfo>();
  for (const device of lines.flatMap(readDevice)) {
    // adb cannot address a device whose serial number another one has too.
    const isTwin = devices.has(device.deviceId);
    devices.set(device.deviceId, isTwin ? { ...device, status: 'OFFLINE' } : device);
  }
  return [...devices.values()];
}

function readDevice(line: string): DeviceInfo | [] {
  const [deviceId = '', state, ...details] = line.split(/\s+/);
  // An explanation may follow: "no permissions; see [...]".
  const isForbidden = state === 'no' && /^permissions\b/.test(details[0] ?? '');
  const status = isForbidden ? 'UNAUTHORIZED' : statuses.get(state);
  if (!status) return [];

  const model = details.find((word) => word.startsWith('model:'))?.slice('model:'.length);
  return {
    deviceId,
    platform: 'android',
    ...(model !== undefined && { model: model.replaceAll('_', ' ') }),
    status,
    isRealDevice: !deviceId.startsWith('emulator-'),
  };
}
