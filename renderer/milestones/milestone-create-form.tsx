import { Button, Group, Select, Stack, Textarea, TextInput } from '@mantine/core';
import { Controller, useForm } from 'react-hook-form';
import { DetailHeader } from '../core/controls/detail-header.tsx';
import {
  type MilestoneFormValues,
  milestoneCreateFieldClasses,
  milestoneFormSchema,
} from '../core/data/milestones/milestone-form.ts';
import type { MilestoneStatus } from '../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS, useCreateMilestone } from '../core/data/milestones/milestones.ts';
import { useRepeatableCreate } from '../core/data/repeatable-create.ts';
import { hasSucceeded } from '../core/forms/has-succeeded.ts';
import { schemaResolver } from '../core/forms/schema-resolver.ts';
import { useUnsavedWork } from '../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../core/forms/use-kept-form.ts';
import { useTranslation } from '../core/language/use-translation.ts';

type Props = {
  projectId: string;
  /** For the back arrow and for cancel. */
  onBack: () => void;
  onCreated: () => void;
  /** The user may not create milestones. */
  disabled?: boolean;
  /** Written YYYY-MM-DD. */
  initialDates?: { startDate: string; endDate: string };
};

const statuses = Object.keys(MILESTONE_STATUS_KEYS) as MilestoneStatus[];
const dates = ['startDate', 'endDate'] as const;

export function MilestoneCreateForm({
  projectId,
  onBack,
  onCreated,
  disabled = false,
  initialDates = { startDate: '', endDate: '' },
}: Props) {
  const { t } = useTranslation();
  const { mutateAsync: create } = useCreateMilestone();
  const creation = useRepeatableCreate();
  const form = useForm<MilestoneFormValues, unknown, MilestoneFormValues>({
    defaultValues: { title: '', description: '', status: 'PENDING', ...initialDates },
    resolver: schemaResolver(milestoneFormSchema),
  });
  const { errors, isDirty, isSubmitting } = form.formState;
  useUnsavedWork(isDirty);
  useKeptForm(`milestone ${projectId}`, form);
  const isLocked = disabled || isSubmitting;

  const submit = async ({ startDate, endDate, ...values }: MilestoneFormValues) => {
    if (disabled) return;
    const milestone = { ...values, projectId, startDate: startDate || null, endDate: endDate || null };
    if (await hasSucceeded(creation.send(milestone, create))) onCreated();
  };

  return (
    <form noValidate onSubmit={form.handleSubmit(submit)}>
      <Stack>
        <DetailHeader title={t('milestones.create')} onBack={onBack} backDisabled={isSubmitting} />
        <TextInput
          {...form.register('title')}
          classNames={milestoneCreateFieldClasses('title')}
          label={t('milestones.name')}
          required
          data-autofocus
          error={errors.title && t('milestones.nameRequired')}
          disabled={isLocked}
        />
        <Controller
          control={form.control}
          name="status"
          render={({ field }) => (
            <Select
              classNames={milestoneCreateFieldClasses('status')}
              label={t('common.status')}
              data={statuses.map((value) => ({ value, label: t(MILESTONE_STATUS_KEYS[value]) }))}
              value={field.value}
              onChange={field.onChange}
              allowDeselect={false}
              disabled={isLocked}
            />
          )}
        />
        <Group grow align="flex-start">
          {dates.map((name) => (
            <TextInput
              key={name}
              {...form.register(name)}
              classNames={milestoneCreateFieldClasses(name)}
              type="date"
              label={t(`milestones.${name}`)}
              error={errors[name] && t('api.error.milestone.dateRangeInvalid')}
              disabled={isLocked}
            />
          ))}
        </Group>
        <Textarea
          {...form.register('description')}
          classNames={milestoneCreateFieldClasses('description')}
          label={t('common.description')}
          autosize
          minRows={3}
          error={errors.description && t('desktopWorkspace.validation')}
          disabled={isLocked}
        />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isSubmitting} onClick={onBack}>
            {t('common.cancel')}
          </Button>
          <Button type="submit" loading={isSubmitting} disabled={disabled}>
            {t('common.create')}
          </Button>
        </Group>
      </Stack>
    </form>
  );
}
