import type { DeviceSessionState } from '../../../../shared/contracts/devices/device-session-state.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { inOneForm } from '../../../core/language/one-form.ts';

/** Whether the automation engine holds a session on the device, as far as the field knows. */
export type SessionMark = DeviceSessionState['state'] | 'CHECKING';

export type DeviceOption = {
  /** What the field reports when this device is picked. */
  value: string;
  label: string;
  description?: string;
  deviceId?: string;
  platform: MobilePlatform;
  isRealDevice: boolean;
  isRunning?: boolean;
  sessionState?: SessionMark;
  disabled?: boolean;
};

/** An entry of the list that installs a new virtual device. */
export type InstallAction = {
  platform: MobilePlatform;
  label: string;
  disabled: boolean;
  onSelect: () => void;
};

export const installActionValue = ({ platform }: InstallAction) => `device-install-action:${platform}`;

/** In the order of the list. */
export const deviceGroups = ['real', 'virtualRunning', 'virtual', 'virtualStopped'] as const;

export function deviceGroupOf({ isRealDevice, isRunning }: DeviceOption): (typeof deviceGroups)[number] {
  if (isRealDevice) return 'real';
  if (isRunning === undefined) return 'virtual';
  return isRunning ? 'virtualRunning' : 'virtualStopped';
}

export type DeviceFilter = { platform: MobilePlatform | null; search: string };

export const matchesFilter =
  ({ platform, search }: DeviceFilter) =>
  (entry: Pick<DeviceOption, 'platform' | 'label'>): boolean =>
    (platform === null || entry.platform === platform) &&
    inOneForm(entry.label).toLowerCase().includes(inOneForm(search).toLowerCase());
