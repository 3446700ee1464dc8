/*
 * Wraps Mantine's `Select`, which deals in strings, so that its caller deals only in platforms.
 * The options come from the shared list with translated labels, and a change has to pass
 * `isPlatform` before it is reported, which drops null. The caller owns the value, and its icon
 * stands at the left.
 */
import { Select, type SelectProps } from '@mantine/core';
import type { TestPlatform } from '../../data/milestones/milestone-records.ts';
import { useTranslation } from '../../language/use-translation.ts';
import { PlatformOption } from './platform-option.tsx';
import { inputClasses, listClasses, rootClass } from './platform-select-classes.ts';
import { isPlatform, PlatformIcon, platformLabels, platforms } from './platforms.tsx';

export type SinglePlatformSelectProps = Omit<SelectProps, 'data' | 'value' | 'onChange' | 'multiple'> & {
  value: TestPlatform | null;
  onChange: (platform: TestPlatform) => void;
  disabledPlatforms?: readonly TestPlatform[];
};

/**
 * The caller's remaining props are spread first, so they can't replace the options or
 * `allowDeselect`; a `className` is joined to the root class.
 */
export function SinglePlatformSelect({
  value,
  onChange,
  disabledPlatforms = [],
  className,
  ...input
}: SinglePlatformSelectProps) {
  const { t } = useTranslation();
  return (
    <Select
      {...input}
      className={rootClass(className)}
      classNames={{ ...inputClasses, ...listClasses }}
      data={platforms.map((platform) => ({
        value: platform,
        label: t(platformLabels[platform]),
        disabled: disabledPlatforms.includes(platform),
      }))}
      value={value}
      onChange={(platform) => isPlatform(platform) && onChange(platform)}
      allowDeselect={false}
      leftSection={value && <PlatformIcon platform={value} />}
      renderOption={({ option, checked }) =>
        isPlatform(option.value) && <PlatformOption platform={option.value} isPicked={checked === true} />
      }
    />
  );
}
