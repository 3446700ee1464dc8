import type { DeviceSessionState } from '../../../../shared/contracts/devices/device-session-state.ts';
import type { VirtualDevice } from '../../../../shared/contracts/devices/virtual-devices.ts';
import { virtualDeviceName } from '../virtual/virtual-device-name.ts';
import type { DeviceOption, SessionMark } from './device-option.ts';

const virtualPrefix = 'virtual:';

const virtualValue = ({ id }: VirtualDevice) => `${virtualPrefix}${id}`;

/** The id of the virtual device that a value of the field stands for; null for any other device. */
export const virtualIdOf = (value: string) =>
  value.startsWith(virtualPrefix) ? value.slice(virtualPrefix.length) : null;

type Choice = {
  /** The ready devices, with the caller's labels. */
  ready: DeviceOption[];
  virtualDevices: VirtualDevice[];
  value: string | null;
  startOnSelect: boolean;
};

/**
 * Lists each device once. A running virtual device appears as the caller's entry, under its own name. If it was chosen
 * before it ran, its own entry stays, or the choice would be lost.
 */
export function listDeviceOptions({ ready, virtualDevices, value, startOnSelect }: Choice): DeviceOption[] {
  const readyIds = new Set(ready.map(({ deviceId }) => deviceId));
  const listed = virtualDevices.filter(
    (device) =>
      device.deviceId === null ||
      !readyIds.has(device.deviceId) ||
      (!startOnSelect && virtualValue(device) === value),
  );
  const listedIds = new Set(listed.flatMap(({ deviceId }) => deviceId ?? []));
  const named = (option: DeviceOption): DeviceOption => {
    const name = option.deviceId && virtualDeviceName(virtualDevices, option.deviceId);
    return name ? { ...option, label: name, description: option.label } : option;
  };
  return [
    ...ready
      .filter(({ deviceId }) => !deviceId || !listedIds.has(deviceId))
      .map((option) => ({ isRunning: true, ...named(option) })),
    ...listed.map((device) => ({
      value: virtualValue(device),
      label: device.name,
      deviceId: device.deviceId ?? undefined,
      platform: device.platform,
      isRealDevice: false,
      isRunning: device.deviceId !== null,
    })),
  ];
}

export function sessionMarkOf(
  { deviceId, platform }: DeviceOption,
  { data, isError }: { data?: DeviceSessionState[]; isError: boolean },
  isChecking: boolean,
): SessionMark {
  if (!deviceId) return 'DISCONNECTED';
  if (isError) return 'UNKNOWN';
  const known = data?.find((state) => state.deviceId === deviceId && state.platform === platform);
  return known?.state ?? (isChecking ? 'CHECKING' : 'UNKNOWN');
}
