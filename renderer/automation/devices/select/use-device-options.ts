/*
 * Builds the list that the field shows by joining ready and virtual devices and adding a
 * description and a session mark to each. The inventory comes from the caller, while the session
 * states are queried here, and only for an enabled field that shows them.
 */
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { useVirtualDevices } from '../virtual/use-virtual-devices.ts';
import { listDeviceOptions, sessionMarkOf, virtualIdOf } from './desktop-device-options.ts';
import type { DeviceOption } from './device-option.ts';
import { useDeviceSessionStates } from './use-device-session-states.ts';

type Options = {
  inventory: ReturnType<typeof useVirtualDevices>['inventory'];
  ready: DeviceOption[];
  isConsidered: (device: { platform: MobilePlatform }) => boolean;
  value: string | null;
  startOnSelect: boolean;
  showSessionState: boolean;
  disabled: boolean;
};

/** The caller's devices and this computer's virtual ones, each with its state. */
export function useDeviceOptions({ inventory, ready, isConsidered, ...field }: Options): DeviceOption[] {
  const { t } = useTranslation();
  const { value, startOnSelect, showSessionState, disabled } = field;
  const sessions = useDeviceSessionStates(!disabled && showSessionState);
  // A query that is switched off and has no data also counts as pending, so without the second
  // check a disabled field would seem to be checking forever.
  const isChecking = sessions.isPending && !disabled;
  // Empty until the inventory has loaded, so the ready devices are listed meanwhile.
  const virtualDevices = inventory.data?.devices.filter(isConsidered) ?? [];

  // Other devices keep their own description. For a stopped virtual one the text depends on
  // whether picking it boots it now or leaves that to the caller.
  const describe = (option: DeviceOption) => {
    if (!virtualIdOf(option.value)) return option.description;
    if (option.isRunning) return t('deviceSelect.running');
    return t(startOnSelect ? 'deviceSelect.stopped' : 'deviceSelect.stoppedDeferred');
  };
  return listDeviceOptions({ ready, virtualDevices, value, startOnSelect }).map((option) => ({
    ...option,
    description: describe(option),
    sessionState: sessionMarkOf(option, sessions, isChecking),
  }));
}
