/*
 * Draws the fields of a milestone for a form that its caller owns, followed by the conflicts of
 * its record. Text and dates are registered directly with the form, whereas the status goes
 * through a `Controller`, since the select reports a plain value and not an input event. Checking
 * happens in the form's resolver; its errors come back through `form.formState` and are turned
 * into messages here.
 */
import { Group, Select, Textarea, TextInput } from '@mantine/core';
import { type ComponentProps, useEffect } from 'react';
import { Controller, type FieldError, type UseFormReturn } from 'react-hook-form';
import { incompleteDate, type MilestoneFormValues } from '../core/data/milestones/milestone-form.ts';
import type { MilestoneStatus } from '../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS } from '../core/data/milestones/milestones.ts';
import { useFieldMessage } from '../core/forms/use-field-message.ts';
import { typedTitle } from '../core/language/one-form.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { MilestoneConflicts } from './milestone-conflicts.tsx';

export type MilestoneForm = UseFormReturn<MilestoneFormValues, unknown, MilestoneFormValues>;

type Props = {
  form: MilestoneForm;
  /**
   * Passed on untouched to `MilestoneConflicts`, which sets the type.
   */
  record: ComponentProps<typeof MilestoneConflicts>['record'];
  disabled: boolean;
  /** Element classes of a field. */
  classNamesOf: (
    field: keyof MilestoneFormValues,
  ) => Partial<Record<'root' | 'wrapper' | 'input' | 'label' | 'error', string>>;
};

/**
 * The order of the keys is the order of the options in the select.
 */
const statuses = Object.keys(MILESTONE_STATUS_KEYS) as MilestoneStatus[];
/**
 * Each name serves twice, as the field in the form and as the end of its label's key: `startDate`
 * leads to `milestones.startDate`. Both have to change together.
 */
const dates = ['startDate', 'endDate'] as const;

/** What the user says about a milestone, new or known. */
export function MilestoneFields({ form, record, disabled, classNamesOf }: Props) {
  const { t } = useTranslation();
  const messageOf = useFieldMessage();
  // Read while rendering on purpose: the form library only renders anew for the parts of
  // `formState` that were read.
  const { errors } = form.formState;
  const { setFocus } = form;
  // Waits for the title to be registered. With `setFocus` as the only dependency, an ordinary
  // render while typing doesn't pull the focus back from another field.
  useEffect(() => setFocus('title'), [setFocus]);
  return (
    <>
      <TextInput
        {...form.register('title', typedTitle)}
        classNames={classNamesOf('title')}
        label={t('milestones.name')}
        required
        data-autofocus
        error={messageOf(errors.title)}
        disabled={disabled}
      />
      <Controller
        control={form.control}
        name="status"
        render={({ field }) => (
          <Select
            classNames={classNamesOf('status')}
            label={t('common.status')}
            data={statuses.map((value) => ({ value, label: t(MILESTONE_STATUS_KEYS[value]) }))}
            value={field.value}
            onChange={field.onChange}
            allowDeselect={false}
            disabled={disabled}
          />
        )}
      />
      <Group grow align="flex-start">
        {dates.map((name) => (
          <TextInput
            key={name}
            {...form.register(name)}
            classNames={classNamesOf(name)}
            type="date"
            label={t(`milestones.${name}`)}
            error={errors[name] && t(dateMessage(errors[name]))}
            disabled={disabled}
          />
        ))}
      </Group>
      <Textarea
        {...form.register('description')}
        classNames={classNamesOf('description')}
        label={t('common.description')}
        autosize
        minRows={3}
        error={messageOf(errors.description)}
        disabled={disabled}
      />
      <MilestoneConflicts record={record} />
    </>
  );
}

/**
 * The message for a half typed date is itself a translation key and passes through. Whatever else
 * is wrong with a date is shown as an invalid range, so a new kind of date error needs its own
 * case here.
 */
const dateMessage = ({ message }: FieldError) =>
  message === incompleteDate ? incompleteDate : 'api.error.milestone.dateRangeInvalid';
