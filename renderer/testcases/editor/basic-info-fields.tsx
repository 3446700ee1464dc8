/*
 * Draws the card of the editor that holds everything but the steps: title, section,
 * classification, labels and the long texts. It keeps no state of its own, since the values live
 * in the form that the parent created. Plain text inputs are connected through register, and the
 * choosing widgets through control, so both must come from the same form. Errors of the registered
 * inputs are read from the errors prop, while the option, platform and label inputs read theirs
 * from their own field state.
 */
import { Text, Textarea, TextInput, Title } from '@mantine/core';
import { type Control, type FieldErrors, type UseFormRegister, useController } from 'react-hook-form';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import { typedTitle } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import {
  TEST_CASE_PRIORITY_OPTIONS,
  TEST_CASE_STATUS_OPTIONS,
  TEST_CASE_TYPE_OPTIONS,
} from '../metadata/test-case-options.ts';
import { LabelsInput } from './labels-input.tsx';
import { OptionSelect } from './option-select.tsx';
import { PlatformsSelect } from './platforms-select.tsx';
import { SectionSelect } from './section-select.tsx';

type Props = {
  projectId: string;
  /**
   * For widgets that report a value instead of a DOM event; they subscribe to their field with
   * useController.
   */
  control: Control<TestCaseFormValues>;
  /**
   * For native inputs: it supplies the name, ref and event handlers, and the input itself holds
   * the text while the user types.
   */
  register: UseFormRegister<TestCaseFormValues>;
  /**
   * Has to be the current error object of the form, as the messages below are read from it on each
   * render.
   */
  errors: FieldErrors<TestCaseFormValues>;
};

/**
 * The names given to register and control must be keys of TestCaseFormValues; the types enforce
 * this. An input renamed on one side only would no longer compile.
 */
export function BasicInfoFields({ projectId, control, register, errors }: Props) {
  const { t } = useTranslation();
  // SectionSelect takes a plain value and callback and knows nothing of the form, so its field is
  // bound here. The value is a section id or null, not an empty string as in the option fields.
  const { field: section } = useController({ control, name: 'testCaseSectionId' });
  // The registration is spread first and the props after it add to it. The title alone is
  // registered with extra options, typedTitle; the other texts are registered bare, and blanks in
  // them become null later, in contentOf.
  return (
    <section className="vostrel-testcase-editor__card">
      <Title order={3} size="h5">
        {t('testcases.editor.basicInfo')}
      </Title>
      <Text size="sm" c="dimmed">
        {t('testcases.editor.basicInfoDescription')}
      </Text>
      <TextInput
        {...register('title', typedTitle)}
        label={t('testcases.editor.title')}
        placeholder={t('testcases.editor.titlePlaceholder')}
        required
        error={errors.title?.message}
      />
      <SectionSelect projectId={projectId} value={section.value} onChange={section.onChange} />
      <div className="vostrel-testcase-editor__columns">
        <OptionSelect
          control={control}
          name="type"
          label="testcases.metadata.type"
          options={TEST_CASE_TYPE_OPTIONS}
          searchable
        />
        <OptionSelect
          control={control}
          name="priority"
          label="testcases.metadata.priority"
          options={TEST_CASE_PRIORITY_OPTIONS}
        />
        <TextInput
          {...register('version')}
          label={t('testcases.metadata.version')}
          placeholder={t('testcases.metadata.versionPlaceholder')}
          error={errors.version?.message}
        />
        <OptionSelect
          control={control}
          name="status"
          label="testcases.metadata.status"
          options={TEST_CASE_STATUS_OPTIONS}
        />
        <PlatformsSelect control={control} />
        <LabelsInput control={control} />
      </div>
      <Textarea
        {...register('references')}
        label={t('testcases.metadata.references')}
        placeholder={t('testcases.metadata.referencesPlaceholder')}
        autosize
        minRows={2}
        error={errors.references?.message}
      />
      <Textarea
        {...register('preconditions')}
        label={t('testcases.metadata.preconditions')}
        placeholder={t('testcases.metadata.preconditionsPlaceholder')}
        autosize
        minRows={3}
        error={errors.preconditions?.message}
      />
      <Textarea
        {...register('description')}
        label={t('common.description')}
        placeholder={t('testcases.editor.descriptionPlaceholder')}
        autosize
        minRows={4}
        error={errors.description?.message}
      />
    </section>
  );
}
