/*
 * Edits an existing test plan or sets up a new one for a milestone, depending on whether
 * initialData is given. valuesOf turns the plan into starting values, planSchema checks what is
 * typed, and useItemForm ties both to the two mutations and hands back the form with its save.
 * ItemForm wraps the three fields and gets that save, while FieldConflicts works on the record
 * from the same hook.
 */
import { Textarea, TextInput } from '@mantine/core';
import { Controller } from 'react-hook-form';
import { z } from 'zod';
import { PlatformSelect } from '../../core/controls/platforms/platform-select.tsx';
import { isPlatform, platformLabels, platforms } from '../../core/controls/platforms/platforms.tsx';
import type { TestPlan } from '../../core/data/milestones/milestone-records.ts';
import { useCreateTestPlan, useUpdateTestPlan } from '../../core/data/milestones/test-plans.ts';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import { FieldConflicts } from '../../core/forms/field-conflicts.tsx';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { typedTitle } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ItemForm, type ItemFormProps } from '../item-form.tsx';
import { useItemForm } from '../use-item-form.ts';

/**
 * The messages are translation keys, not sentences. A title needs one character that isn't white
 * space, so "   " fails and " Login " passes; the limit of 500 counts the text as typed, spaces
 * included.
 */
const planSchema = z.object({
  platform: z.enum(platforms, 'testPlans.platformRequired'),
  title: z.string().regex(/\S/, 'testPlans.nameRequired').max(500),
  description: z.string().max(10_000),
});
type TestPlanFormValues = z.infer<typeof planSchema>;

type Props = ItemFormProps<TestPlan> & { projectId: string; milestoneId: string };

export function TestPlanForm(props: Props) {
  const { projectId, milestoneId, initialData, disabled } = props;
  const { t } = useTranslation();
  const creation = useRepeatableCreate();
  const { mutateAsync: create } = useCreateTestPlan();
  const { mutateAsync: update } = useUpdateTestPlan();
  // The name tells forms apart: plan p1 gives "test plan p1", and a new plan in milestone m1 gives
  // "test plan of m1".
  const { form, record, messageOf, save } = useItemForm({
    name: `test plan ${initialData?.id ?? `of ${milestoneId}`}`,
    resolver: schemaResolver(planSchema),
    item: initialData,
    valuesOf,
    // The title is taken out of the values so that the trimmed one is sent: " Login " goes out as
    // "Login".
    create: ({ title, ...plan }) =>
      creation.send({ projectId, milestoneId, ...plan, title: title.trim() }, create),
    update,
  });
  // React Hook Form tracks which parts of formState are read while rendering, so this read
  // subscribes to changes in the errors.
  const { errors } = form.formState;
  return (
    <ItemForm {...props} form={form} save={save}>
      <Controller
        control={form.control}
        name="platform"
        render={({ field }) => (
          <PlatformSelect
            label={t('testPlans.platform')}
            placeholder={t('testPlans.platformPlaceholder')}
            required
            value={isPlatform(field.value) ? field.value : null}
            onChange={field.onChange}
            error={messageOf(errors.platform)}
            disabled={disabled}
          />
        )}
      />
      <TextInput
        {...form.register('title', typedTitle)}
        label={t('testPlans.name')}
        placeholder={t('testPlans.namePlaceholder')}
        required
        data-autofocus
        error={messageOf(errors.title)}
        disabled={disabled}
      />
      <Textarea
        {...form.register('description')}
        label={t('common.description')}
        placeholder={t('testPlans.descriptionPlaceholder')}
        autosize
        minRows={3}
        maxRows={12}
        error={messageOf(errors.description)}
        disabled={disabled}
      />
      <FieldConflicts
        record={record}
        labelOf={(field) => t(labels[field])}
        textOf={(value) => (isPlatform(value) ? t(platformLabels[value]) : String(value))}
      />
    </ItemForm>
  );
}

/**
 * Keyed by the field names of planSchema, as labelOf looks a field up here; a field added there
 * needs an entry too.
 */
const labels = {
  platform: 'testPlans.platform',
  title: 'testPlans.name',
  description: 'common.description',
} as const;

/**
 * Without a plan this gives ANDROID and two blank texts. A plan that lacks a description gets a
 * blank one, so the text area has a string from the start.
 */
const valuesOf = (plan: TestPlan | undefined): TestPlanFormValues => ({
  platform: plan?.platform ?? 'ANDROID',
  title: plan?.title ?? '',
  description: plan?.description ?? '',
});
