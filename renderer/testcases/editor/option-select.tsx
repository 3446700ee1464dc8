/*
 * A select for one of the form's single-choice fields, with translated labels and, where an option
 * has one, an icon. It binds itself to the field by name and converts between the form's empty
 * string and the null that the widget uses for no choice.
 */
import { Select, ThemeIcon } from '@mantine/core';
import { IconCheck } from '@tabler/icons-react';
import { type Control, useController } from 'react-hook-form';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { findOption, type TestCaseOption } from '../metadata/test-case-options.ts';

type Props = {
  control: Control<TestCaseFormValues>;
  /**
   * Limited to fields whose form value is a plain string with "" for none; a nullable field would
   * need another conversion.
   */
  name: 'type' | 'priority' | 'status';
  label: MessageKey;
  options: readonly TestCaseOption[];
  searchable?: boolean;
};

/** Offers the known values of a field. A stored value that is none of them stays until another is chosen. */
export function OptionSelect({ control, name, label, options, searchable = false }: Props) {
  const { t } = useTranslation();
  const { field, fieldState } = useController({ control, name });
  // Undefined for an empty field and also for a stored value outside the options. The placeholder
  // tells the two apart: the unknown value is shown there as stored, and an empty field gets the
  // usual prompt.
  const chosen = findOption(options, field.value);
  // The value and onChange props must follow the spread, or the field's own would replace the
  // conversion. Clearing reports null, which is stored as "".
  return (
    <Select
      {...field}
      value={field.value || null}
      onChange={(value) => field.onChange(value ?? '')}
      label={t(label)}
      placeholder={(!chosen && field.value) || t('testcases.metadata.selectPlaceholder')}
      data={options.map(({ value, labelKey }) => ({ value, label: t(labelKey) }))}
      leftSection={chosen?.icon && <OptionIcon option={chosen} />}
      renderOption={({ option, checked }) => (
        <>
          <OptionIcon option={findOption(options, option.value)} />
          <span className="vostrel-testcase-editor__option">{option.label}</span>
          {checked && <IconCheck size={14} aria-hidden />}
        </>
      )}
      searchable={searchable}
      clearable
      // Enter on the chosen option would otherwise empty the field.
      allowDeselect={false}
      openOnFocus={false}
      error={fieldState.error?.message}
    />
  );
}

function OptionIcon({ option }: { option: TestCaseOption | undefined }) {
  // Covers both a lookup that found no option and an option without an icon.
  if (!option?.icon) return null;
  return (
    <ThemeIcon variant="light" size={22} radius="sm" color={option.color}>
      <option.icon size={14} aria-hidden />
    </ThemeIcon>
  );
}
