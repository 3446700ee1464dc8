import type { DeviceSessionState } from '../../../../shared/contracts/devices/device-session-state.ts';
import type { VirtualDevice } from '../../../../shared/contracts/devices/virtual-devices.ts';
import type { DeviceOption, SessionMark } from './device-option.ts';

const virtualPrefix = 'virtual:';

const virtualValue = ({ id }: VirtualDevice) => `${virtualPrefix}${id}`;

/** The virtual device that a value of the field stands for, if it does. */
export const virtualIdOf = (value: string) =>
  value.startsWith(virtualPrefix) ? value.slice(virtualPrefix.length) : null;

type Choice = {
  /** The devices that are ready, as the caller names them. */
  ready: DeviceOption[];
  virtualDevices: VirtualDevice[];
  value: string | null;
  startOnSelect: boolean;
};

/**
 * Lists each device once: a virtual one that runs is the caller's, who knows more of it. Only one that was chosen
 * before it ran keeps its place, or the choice would be lost with the start.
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
  return [
    ...ready
      .filter(({ deviceId }) => !deviceId || !listedIds.has(deviceId))
      .map((option) => ({ isRunning: true, ...option })),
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
