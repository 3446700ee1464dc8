import { Button, Group, Paper, Stack } from '@mantine/core';
import { useForm } from 'react-hook-form';
import { DetailHeader } from '../core/controls/pages/detail-header.tsx';
import { DetailPage } from '../core/controls/pages/detail-page.tsx';
import {
  type MilestoneFormValues,
  milestoneContentOf,
  milestoneCreateFieldClasses,
  milestoneFormSchema,
} from '../core/data/milestones/milestone-form.ts';
import { useCreateMilestone } from '../core/data/milestones/milestones.ts';
import { useRepeatableCreate } from '../core/data/repeatable-create.ts';
import { awaitSuccess } from '../core/forms/await-success.ts';
import { schemaResolver } from '../core/forms/schema-resolver.ts';
import { SubmitButton } from '../core/forms/submit-button.tsx';
import { useUnsavedWork } from '../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../core/forms/use-kept-form.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { MilestoneFields } from './milestone-fields.tsx';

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
  const { isDirty, isSubmitting } = form.formState;
  useUnsavedWork(isDirty);
  useKeptForm(`milestone ${projectId}`, form);
  const isLocked = disabled || isSubmitting;

  const submit = async (values: MilestoneFormValues) => {
    if (disabled) return;
    const milestone = { ...milestoneContentOf(values), projectId };
    if (await awaitSuccess(creation.send(milestone, create))) onCreated();
  };

  return (
    <DetailPage className="vostrel-milestone-create">
      <DetailHeader title={t('milestones.create')} onBack={onBack} backDisabled={isSubmitting} />
      <Paper
        component="form"
        withBorder
        radius="md"
        className="vostrel-shared-detail-page__card"
        noValidate
        onSubmit={form.handleSubmit(submit)}
      >
        <Stack>
          <MilestoneFields form={form} disabled={isLocked} classNamesOf={milestoneCreateFieldClasses} />
          <Group justify="flex-end" gap="xs">
            <Button variant="default" disabled={isSubmitting} onClick={onBack}>
              {t('common.cancel')}
            </Button>
            <SubmitButton loading={isSubmitting} disabled={disabled}>
              {t('common.create')}
            </SubmitButton>
          </Group>
        </Stack>
      </Paper>
    </DetailPage>
  );
}
