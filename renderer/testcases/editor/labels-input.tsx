/*
 * Lets the user enter labels as tags, bound to the form's labels field. The search text is held
 * here, so that commas arriving in it can be turned into labels.
 */
import { TagsInput } from '@mantine/core';
import { useState } from 'react';
import { type Control, useController } from 'react-hook-form';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { messageOf } from './use-form-check.ts';

const mostLabels = 50;

export function LabelsInput({ control }: { control: Control<TestCaseFormValues> }) {
  const { t } = useTranslation();
  const { field, fieldState } = useController({ control, name: 'labels' });
  const [text, setText] = useState('');

  // The widget splits at the comma key, which it doesn't notice while a syllable is being composed.
  function takeText(typed: string): void {
    // "a, b, c" splits into three parts: the last one, " c", stays in the input, and "a" and "b"
    // become labels. Without a comma the whole text is that last part, and no label is added.
    const ended = typed.split(',');
    setText(ended.pop() ?? '');
    const labels = ended.map((label) => label.trim()).filter(Boolean);
    // Existing labels come first, so a repeated one keeps its place, and what goes beyond 50 is
    // cut from the end.
    if (labels.length > 0) field.onChange([...new Set([...field.value, ...labels])].slice(0, mostLabels));
  }

  return (
    <TagsInput
      {...field}
      label={t('testcases.metadata.labels')}
      placeholder={field.value.length > 0 ? undefined : t('testcases.metadata.labelsPlaceholder')}
      maxTags={mostLabels}
      clearable
      searchValue={text}
      onSearchChange={takeText}
      error={messageOf(fieldState.error)}
    />
  );
}
