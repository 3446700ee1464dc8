/*
 * Shows a button with the chosen device and opens a dropdown with a platform filter, a search box,
 * the grouped list and an optional help link. The chosen value belongs to the caller; only the
 * filter and the dropdown's state are kept here. Devices and install entries share one submit
 * handler, which closes the list first and then either reports the device or runs the entry. The
 * same filter narrows both kinds.
 */
import { Anchor, Combobox, Input, InputBase, type InputWrapperProps, useCombobox } from '@mantine/core';
import { useState } from 'react';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { MobilePlatformIcon } from '../mobile-platform-icon.tsx';
import {
  type DeviceFilter,
  type DeviceOption,
  type InstallAction,
  installActionValue,
  matchesFilter,
} from './device-option.ts';
import './device-select.css';
import { DeviceSelectList } from './device-select-list.tsx';
import { PlatformFilter } from './platform-filter.tsx';

/** The props that the field shares with other inputs. */
export type DeviceFieldProps = Pick<
  InputWrapperProps,
  'label' | 'description' | 'error' | 'required' | 'size' | 'className'
> & {
  placeholder?: string;
  disabled?: boolean;
  readOnly?: boolean;
  /** Pixels. */
  maxDropdownHeight?: number;
  showSessionState?: boolean;
};

type Props = DeviceFieldProps & {
  data: DeviceOption[];
  value: string | null;
  /**
   * Called for devices only; install entries run their own `onSelect`.
   */
  onChange: (value: string, option: DeviceOption) => void;
  actions?: InstallAction[];
  helpAction?: { label: string; onSelect: () => void };
  /** Shows that the field is busy with the last choice. */
  loading?: boolean;
};

const wholeList: DeviceFilter = { platform: null, search: '' };

/** Chooses one of the given devices, and shows the platform and state of each. */
export function DeviceSelect({
  data,
  value,
  onChange,
  actions = [],
  helpAction,
  placeholder,
  showSessionState = true,
  maxDropdownHeight = 250,
  disabled = false,
  readOnly = false,
  ...field
}: Props) {
  const { t } = useTranslation();
  // The platform filter lasts as long as the field is mounted, while the search text is cleared at
  // each close.
  const [filter, setFilter] = useState(wholeList);
  const combobox = useCombobox({
    onDropdownOpen: () => {
      // Starts the keyboard highlight at the chosen device and brings it into view; the search box
      // then takes the focus, so typing filters at once.
      combobox.updateSelectedOptionIndex('active', { scrollIntoView: true });
      combobox.focusSearchInput();
    },
    onDropdownClose: (source) => {
      // Works on the latest state, so a platform pressed since the last render is kept while the
      // search is emptied.
      setFilter(({ platform }) => ({ platform, search: '' }));
      combobox.resetSelectedOption();
      // Returns the focus to the button after a close by keyboard, as the search box that held it
      // is hidden.
      if (source === 'keyboard') combobox.focusTarget();
    },
  });
  // Looked up in the unfiltered data, so the button keeps its label while a search hides the
  // device. A value that is not in the data shows the placeholder.
  const selected = data.find((option) => option.value === value);
  const isListed = matchesFilter(filter);

  const leaveList = () => {
    // Focused at once: a dialog that opens next returns the focus to where it was by then.
    combobox.targetRef.current?.focus();
    combobox.closeDropdown();
  };
  // Devices are tried first. An install entry has a value such as 'device-install-action:android',
  // which is matched only when no device has it; a value that matches neither does nothing beyond
  // closing the list.
  const pick = (picked: string) => {
    if (disabled || readOnly) return;
    leaveList();
    const option = data.find((candidate) => candidate.value === picked);
    if (option) onChange(option.value, option);
    else actions.find((action) => installActionValue(action) === picked)?.onSelect();
  };
  // Takes just the changed part: a new search text leaves the platform as it was. The highlight is
  // reset because its index would point at another row of the new list.
  const change = (changed: Partial<DeviceFilter>) => {
    setFilter({ ...filter, ...changed });
    combobox.resetSelectedOption();
  };

  return (
    <Combobox store={combobox} onOptionSubmit={pick} disabled={disabled} readOnly={readOnly}>
      <Combobox.Target targetType="button" withExpandedAttribute>
        <InputBase
          {...field}
          component="button"
          type="button"
          pointer
          disabled={disabled}
          leftSection={selected && <MobilePlatformIcon platform={selected.platform} />}
          rightSection={<Combobox.Chevron />}
          rightSectionPointerEvents="none"
          onClick={() => !readOnly && combobox.toggleDropdown()}
        >
          <span className="vostrel-shared-device-select__value">
            {selected?.label ?? <Input.Placeholder>{placeholder}</Input.Placeholder>}
          </span>
        </InputBase>
      </Combobox.Target>
      <Combobox.Dropdown className="vostrel-shared-device-select__dropdown">
        <PlatformFilter value={filter.platform} onChange={(platform) => change({ platform })} />
        <Combobox.Search
          value={filter.search}
          onChange={({ currentTarget }) => change({ search: currentTarget.value })}
          placeholder={t('deviceSelect.search')}
          aria-label={t('deviceSelect.search')}
        />
        <DeviceSelectList
          options={data.filter(isListed)}
          actions={actions.filter(isListed)}
          value={value}
          showSessionState={showSessionState}
          maxHeight={maxDropdownHeight}
        />
        {helpAction && (
          <Combobox.Footer>
            <Anchor
              component="button"
              type="button"
              size="xs"
              c="var(--mantine-primary-color-light-color)"
              onClick={() => {
                // The list must be left before the handler runs, so that a dialog it opens finds
                // the focus on the button and can return it there.
                leaveList();
                helpAction.onSelect();
              }}
            >
              {helpAction.label}
            </Anchor>
          </Combobox.Footer>
        )}
      </Combobox.Dropdown>
    </Combobox>
  );
}
