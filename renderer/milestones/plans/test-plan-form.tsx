import { Button, Group, Stack, Textarea, TextInput } from '@mantine/core';
import { Controller } from 'react-hook-form';
import { z } from 'zod';
import { PlatformSelect } from '../../core/controls/platforms/platform-select.tsx';
import { isPlatform, platformLabels, platforms } from '../../core/controls/platforms/platforms.tsx';
import type { TestPlan } from '../../core/data/milestones/milestone-records.ts';
import { useCreateTestPlan, useUpdateTestPlan } from '../../core/data/milestones/test-plans.ts';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import { FieldConflicts } from '../../core/forms/field-conflicts.tsx';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms } from '../../core/forms/unsaved-work.tsx';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { typedTitle } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useItemForm } from '../use-item-form.ts';

const planSchema = z.object({
  platform: z.enum(platforms, 'testPlans.platformRequired'),
  title: z.string().regex(/\S/, 'testPlans.nameRequired').max(500),
  description: z.string().max(10_000),
});
type TestPlanFormValues = z.infer<typeof planSchema>;

type Props = {
  projectId: string;
  milestoneId: string;
  /** The plan that is edited; none when a new one is made. */
  initialData?: TestPlan;
  /** Nothing can be saved any more; what was entered stays in sight. */
  disabled: boolean;
  onBusyChange: (isBusy: boolean) => void;
  onCreated: () => void;
  onClose: () => void;
};

export function TestPlanForm(props: Props) {
  const { projectId, milestoneId, initialData, disabled, onBusyChange, onCreated, onClose } = props;
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const creation = useRepeatableCreate();
  const { mutateAsync: create } = useCreateTestPlan();
  const { mutateAsync: update } = useUpdateTestPlan();
  const { form, record, messageOf, save } = useItemForm({
    name: `test plan ${initialData?.id ?? `of ${milestoneId}`}`,
    resolver: schemaResolver(planSchema),
    item: initialData,
    valuesOf,
    create: ({ title, ...plan }) =>
      creation.send({ projectId, milestoneId, ...plan, title: title.trim() }, create),
    update,
  });
  const { errors, isSubmitting } = form.formState;
  useReportedFlag(isSubmitting, onBusyChange);

  const submit = async (values: TestPlanFormValues) => {
    if (disabled || !(await save(values))) return;
    if (!initialData) onCreated();
    onClose();
  };
  return (
    <form noValidate onSubmit={form.handleSubmit(submit)}>
      <Stack>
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
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isSubmitting} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isSubmitting} disabled={disabled}>
            {t(initialData ? 'common.edit' : 'common.create')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}

const labels = {
  platform: 'testPlans.platform',
  title: 'testPlans.name',
  description: 'common.description',
} as const;

const valuesOf = (plan: TestPlan | undefined): TestPlanFormValues => ({
  platform: plan?.platform ?? 'ANDROID',
  title: plan?.title ?? '',
  description: plan?.description ?? '',
});
