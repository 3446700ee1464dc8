/*
 * Turns already filtered devices and install entries into the options of a Mantine combobox.
 * Devices are sorted into groups by kind and running state, and the install entries follow without
 * a group. Clicks are not handled here: the surrounding combobox receives the submitted value,
 * which is a device's own value or the prefixed one of an install entry.
 */
import { Combobox } from '@mantine/core';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { MobilePlatformIcon } from '../mobile-platform-icon.tsx';
import {
  type DeviceOption,
  deviceGroupOf,
  deviceGroups,
  type InstallAction,
  installActionValue,
} from './device-option.ts';
import { DeviceOptionRow } from './device-option-row.tsx';

type Props = {
  options: DeviceOption[];
  actions: InstallAction[];
  /**
   * Null marks no option as chosen.
   */
  value: string | null;
  showSessionState: boolean;
  maxHeight: number;
};

/** The devices in groups, and below them the entries that install a new one. */
export function DeviceSelectList({ options, actions, value, showSessionState, maxHeight }: Props) {
  const { t } = useTranslation();
  // Groups keep the order of `deviceGroups`, and members keep the order they came in. Empty groups
  // are dropped, or their headings would stand alone: one phone and two stopped emulators give
  // just 'real' and 'virtualStopped'.
  const groups = deviceGroups
    .map((group) => ({ group, members: options.filter((option) => deviceGroupOf(option) === group) }))
    .filter(({ members }) => members.length > 0);
  // The `active` mark is what the select looks for when it opens and scrolls to the chosen device.
  // The empty text needs both lists to be empty, so a search that still matches an install entry
  // does not show it.
  return (
    <Combobox.Options mah={maxHeight} className="vostrel-shared-device-select__options">
      {groups.map(({ group, members }) => (
        <Combobox.Group key={group} label={t(`deviceSelect.${group}`)}>
          {members.map((option) => (
            <Combobox.Option
              key={option.value}
              value={option.value}
              disabled={option.disabled}
              active={option.value === value}
              aria-selected={option.value === value}
            >
              <DeviceOptionRow
                option={option}
                isSelected={option.value === value}
                showSessionState={showSessionState}
              />
            </Combobox.Option>
          ))}
        </Combobox.Group>
      ))}
      {actions.map((action) => (
        <Combobox.Option
          key={action.platform}
          value={installActionValue(action)}
          disabled={action.disabled}
          aria-selected={false}
        >
          <span className="vostrel-shared-device-select__option">
            <MobilePlatformIcon platform={action.platform} />
            {action.label}
          </span>
        </Combobox.Option>
      ))}
      {groups.length + actions.length === 0 && <Combobox.Empty>{t('deviceSelect.empty')}</Combobox.Empty>}
    </Combobox.Options>
  );
}
