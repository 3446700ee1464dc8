/*
 * A multiple choice of platforms, bound to the form's platform field, which holds the chosen
 * values as an array of strings. Labels are translated when drawn, so the form keeps the values
 * independent of the language.
 */
import { MultiSelect } from '@mantine/core';
import { type Control, useController } from 'react-hook-form';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { TEST_CASE_PLATFORM_OPTIONS } from '../metadata/test-case-options.ts';
import { messageOf } from './use-form-check.ts';

export function PlatformsSelect({ control }: { control: Control<TestCaseFormValues> }) {
  const { t } = useTranslation();
  const { field, fieldState } = useController({ control, name: 'platform' });
  // The spread hands over the array and its change handler directly; no conversion is needed, as
  // no choice is an empty array. The prompt is dropped once something is chosen, since it would
  // otherwise stand beside the tags.
  return (
    <MultiSelect
      {...field}
      label={t('testcases.metadata.platform')}
      placeholder={field.value.length > 0 ? undefined : t('testcases.metadata.selectPlaceholder')}
      data={TEST_CASE_PLATFORM_OPTIONS.map(({ value, labelKey }) => ({ value, label: t(labelKey) }))}
      maxValues={TEST_CASE_PLATFORM_OPTIONS.length}
      searchable
      clearable
      openOnFocus={false}
      error={messageOf(fieldState.error)}
    />
  );
}
