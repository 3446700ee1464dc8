/*
 * Draws the card for editing one step: its number, title, two rich texts, designs and a delete
 * button. Field paths are built from the index, so the card edits whatever step stands at that
 * position in the form. The title is registered like a native input, while the rich texts take
 * their value from the step prop and report changes through an adapter. Designs and removal go
 * back to the parent through callbacks.
 */
import { ActionIcon, Badge, TextInput, Tooltip } from '@mantine/core';
import { IconTrash } from '@tabler/icons-react';
import { memo } from 'react';
import type { Control, FieldErrors, UseFormRegister } from 'react-hook-form';
import type { Design } from '../../core/data/designs/design-records.ts';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RichTextField } from '../../core/rich-text/rich-text-field.tsx';
import { type DesignChoice, StepDesigns } from './step-designs.tsx';

type Step = TestCaseFormValues['steps'][number];

type Props = {
  /**
   * The rich texts show what stands here, so the parent has to pass the step's current values.
   */
  step: Step;
  /**
   * Counted from 0; the card shows it plus one.
   */
  index: number;
  projectId: string;
  disabled: boolean;
  control: Control<TestCaseFormValues>;
  register: UseFormRegister<TestCaseFormValues>;
  /**
   * The errors of this step alone, not of the whole form; undefined when it has none.
   */
  errors: FieldErrors<Step> | undefined;
  designs: ReadonlyMap<string, Design>;
  /**
   * Should keep its identity between renders, like the other object and function props: memo
   * compares props shallowly, and a new function would draw the card again.
   */
  onChooseDesigns: (choice: DesignChoice) => void;
  /**
   * Gets the index as an argument, so that one function can serve all cards.
   */
  onRemove: (index: number) => void;
};

/** Memoised, as the first letter typed into any field draws the whole form again. */
export const StepCard = memo(function StepCard(props: Props) {
  const { step, index, control, register, errors, onRemove } = props;
  const { t } = useTranslation();
  // Made from the heading and the number, such as the word for steps followed by 3 for index 2. It
  // names both the section and the badge, whose bare digit says little when read aloud.
  const name = `${t('testcases.steps.title')} ${index + 1}`;
  const richText = (field: 'descriptionHTML' | 'expectedResultHTML') => {
    // For index 2 this is "steps.2.descriptionHTML". The const assertion keeps the template type,
    // which register needs to accept it as a field path; a plain string would not compile.
    const path = `steps.${index}.${field}` as const;
    // Registering makes the field known to the form. Of the result just onChange is used, as the
    // rich text is no native input that could take the ref.
    const { onChange } = register(path);
    return {
      value: step[field],
      // The form expects an event, but a rich text only reports its new value.
      onChange: (value: string) => void onChange({ type: 'change', target: { name: path, value } }),
      projectId: props.projectId,
      readOnly: props.disabled,
      error: errors?.[field]?.message,
    };
  };

  return (
    <section className="vostrel-testcase-editor__step" aria-label={name}>
      <Badge
        className="vostrel-testcase-editor__step-number"
        variant="light"
        circle
        size="lg"
        aria-label={name}
      >
        {index + 1}
      </Badge>
      <TextInput
        {...register(`steps.${index}.title`)}
        aria-label={t('testcases.steps.name')}
        placeholder={t('testcases.steps.namePlaceholder')}
        error={errors?.title?.message}
      />
      <div className="vostrel-testcase-editor__texts">
        <RichTextField
          {...richText('descriptionHTML')}
          label={t('testcases.steps.details')}
          placeholder={t('testcases.steps.detailsPlaceholder')}
        />
        <RichTextField
          {...richText('expectedResultHTML')}
          label={t('testcases.steps.expectedResult')}
          placeholder={t('testcases.steps.expectedResultPlaceholder')}
        />
      </div>
      <StepDesigns index={index} control={control} designs={props.designs} onChoose={props.onChooseDesigns} />
      {/* Behind the fields, so that the Tab key leads from the name to the texts. */}
      <Tooltip label={t('common.delete')}>
        <ActionIcon
          className="vostrel-testcase-editor__step-delete"
          variant="subtle"
          color="gray"
          size={36}
          aria-label={t('common.delete')}
          onClick={() => onRemove(index)}
        >
          <IconTrash size={18} aria-hidden />
        </ActionIcon>
      </Tooltip>
    </section>
  );
});
