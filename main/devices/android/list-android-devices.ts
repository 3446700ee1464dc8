import type { DeviceInfo, DeviceStatus } from '../../../shared/contracts/devices/device-info.ts';
import { isDistinct } from '../../../shared/contracts/record-rule.ts';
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
  ['connecting', 'OFFLINE'],
  ['authorizing', 'OFFLINE'],
]);

export async function listAndroidDevices(adb: Adb, signal?: AbortSignal): Promise<DeviceInfo[]> {
  signal?.throwIfAborted();
  return parseAdbDevices(await adb(['devices', '-l'], { signal }));
}

/** Reads `adb devices -l`. One line that cannot be read fails the whole list, as leaving it out would hide a device. */
export function parseAdbDevices(text: string): DeviceInfo[] {
  const lines = text.split('\n').map((line) => line.trim());
  const devices = lines
    .filter((line) => line && !line.startsWith(heading) && !line.startsWith('*'))
    .map(readDevice);
  if (!lines.includes(heading) || !isDistinct(devices.map(({ deviceId }) => deviceId)))
    throw new DeviceCommandError('INVALID_OUTPUT');
  return devices;
}

function readDevice(line: string): DeviceInfo {
  const [deviceId = '', state, ...details] = line.split(/\s+/);
  // An explanation may follow: "no permissions; see [...]".
  const isForbidden = state === 'no' && /^permissions\b/.test(details[0] ?? '');
  const status = isForbidden ? 'UNAUTHORIZED' : statuses.get(state);
  if (!status) throw new DeviceCommandError('INVALID_OUTPUT');

  const model = details.find((word) => word.startsWith('model:'))?.slice('model:'.length);
  return {
    deviceId,
    platform: 'android',
    ...(model !== undefined && { model: model.replaceAll('_', ' ') }),
    status,
    isRealDevice: !deviceId.startsWith('emulator-'),
  };
}
