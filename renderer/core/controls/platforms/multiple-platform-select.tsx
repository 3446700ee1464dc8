import { Combobox, Pill, PillsInput, type PillsInputProps, useCombobox } from '@mantine/core';
import type { FocusEventHandler, KeyboardEvent, Ref } from 'react';
import type { TestPlatform } from '../../data/milestones/milestone-records.ts';
import { useTranslation } from '../../language/use-translation.ts';
import { PlatformOption } from './platform-option.tsx';
import { inputClasses, listClasses, rootClass } from './platform-select-classes.ts';
import { isPlatform, PlatformIcon, platformLabels, platforms } from './platforms.tsx';

export type MultiplePlatformSelectProps = Omit<
  PillsInputProps,
  'onChange' | 'onBlur' | 'children' | 'ref'
> & {
  /** What takes the focus. */
  ref?: Ref<HTMLInputElement>;
  /** In the order in which they were picked. */
  value: readonly TestPlatform[];
  onChange: (platforms: TestPlatform[]) => void;
  onBlur?: FocusEventHandler<HTMLInputElement>;
  disabledPlatforms?: readonly TestPlatform[];
  name?: string;
  placeholder?: string;
  readOnly?: boolean;
};

export function MultiplePlatformSelect({
  ref,
  value,
  onChange,
  onBlur,
  disabledPlatforms = [],
  name,
  placeholder,
  readOnly = false,
  id,
  className,
  ...input
}: MultiplePlatformSelectProps) {
  const { t } = useTranslation();
  const combobox = useCombobox({ onDropdownClose: () => combobox.resetSelectedOption() });
  const { disabled = false, required } = input;
  const isBlocked = disabled || readOnly;
  const open = () => {
    if (!isBlocked) combobox.openDropdown();
  };

  const remove = (platform: TestPlatform | undefined) => {
    if (!platform || disabledPlatforms.includes(platform)) return;
    onChange(value.filter((picked) => picked !== platform));
  };

  const pick = (platform: string) => {
    if (isBlocked || !isPlatform(platform)) return;
    if (value.includes(platform)) remove(platform);
    else if (!disabledPlatforms.includes(platform)) onChange([...value, platform]);
  };

  const answerKey = (event: KeyboardEvent) => {
    if (isBlocked) return;
    if (event.key === 'Backspace') remove(value.at(-1));
    if (event.key === ' ') {
      event.preventDefault();
      combobox.toggleDropdown();
    }
  };

  return (
    <Combobox store={combobox} classNames={listClasses} onOptionSubmit={pick} readOnly={readOnly}>
      <Combobox.DropdownTarget>
        <PillsInput
          {...input}
          id={id}
          className={rootClass(className)}
          classNames={inputClasses}
          pointer={!isBlocked}
          onClick={open}
          rightSection={<Combobox.Chevron className="vostrel-shared-platform-select__chevron" />}
          rightSectionPointerEvents="none"
        >
          <Pill.Group className="vostrel-shared-platform-select__pills" disabled={disabled}>
            {value.map((platform) => (
              <Pill
                key={platform}
                className="vostrel-shared-platform-select__pill"
                classNames={{ remove: 'vostrel-shared-platform-select__pill-remove' }}
                withRemoveButton={!isBlocked && !disabledPlatforms.includes(platform)}
                onRemove={() => remove(platform)}
                removeButtonProps={{
                  'aria-label': t('executionTargets.removePlatform', {
                    platform: t(platformLabels[platform]),
                  }),
                  onMouseDown: (event) => event.preventDefault(),
                }}
              >
                <span className="vostrel-shared-platform-select__pill-label">
                  <PlatformIcon platform={platform} size={13} />
                  {t(platformLabels[platform])}
                </span>
              </Pill>
            ))}
            <Combobox.EventsTarget withExpandedAttribute>
              <PillsInput.Field
                ref={ref}
                id={id}
                className="vostrel-shared-platform-select__input-field"
                placeholder={value.length === 0 ? placeholder : undefined}
                readOnly
                pointer={!isBlocked}
                disabled={disabled}
                aria-readonly={readOnly}
                aria-required={required}
                onFocus={open}
                onBlur={(event) => {
                  combobox.closeDropdown();
                  onBlur?.(event);
                }}
                onKeyDown={answerKey}
              />
            </Combobox.EventsTarget>
          </Pill.Group>
        </PillsInput>
      </Combobox.DropdownTarget>
      <Combobox.Dropdown hidden={isBlocked}>
        <Combobox.Options aria-multiselectable>
          {platforms.map((platform) => (
            <Combobox.Option
              key={platform}
              value={platform}
              active={value.includes(platform)}
              disabled={disabledPlatforms.includes(platform)}
            >
              <PlatformOption platform={platform} isPicked={value.includes(platform)} />
            </Combobox.Option>
          ))}
        </Combobox.Options>
      </Combobox.Dropdown>
      {name && (
        <input
          className="vostrel-shared-platform-select__hidden-input"
          type="hidden"
          name={name}
          value={value.join(',')}
          disabled={disabled}
        />
      )}
    </Combobox>
  );
}
