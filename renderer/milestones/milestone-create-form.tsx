/*
 * Collects the values of a new milestone and stores them for one project. The fields are drawn by
 * `MilestoneFields`, while `useItemForm` holds the form and decides whether `save` creates or
 * updates. Once a record is there, the form takes its values from that record and no longer from
 * the initial ones. `onCreated` is called only after `save` has answered that all went well; until
 * then the user stays on the form.
 */
import { Button, Group, Paper, Stack } from '@mantine/core';
import { useState } from 'react';
import { DetailHeader } from '../core/controls/pages/detail-header.tsx';
import { DetailPage } from '../core/controls/pages/detail-page.tsx';
import { useUpdateMilestone } from '../core/data/milestones/change-milestone.ts';
import {
  type MilestoneFormValues,
  milestoneChangeOf,
  milestoneContentOf,
  milestoneCreateFieldClasses,
  milestoneFormSchema,
  milestoneValuesOf,
} from '../core/data/milestones/milestone-form.ts';
import type { Milestone } from '../core/data/milestones/milestone-records.ts';
import { useCreateMilestone } from '../core/data/milestones/milestones.ts';
import { useRepeatableCreate } from '../core/data/repeatable-create.ts';
import { SubmitButton } from '../core/forms/submit-button.tsx';
import { useTranslation } from '../core/language/use-translation.ts';
import { MilestoneFields } from './milestone-fields.tsx';
import { milestoneResolver } from './milestone-resolver.ts';
import { useItemForm } from './use-item-form.ts';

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
  const { mutateAsync: update } = useUpdateMilestone();
  const creation = useRepeatableCreate();
  // State without a setter keeps the values of the first render. The default for `initialDates` is
  // a new object each time, and dates that change later don't overwrite what the form began with.
  const [initial] = useState<MilestoneFormValues>({
    ...{ title: '', description: '', status: 'PENDING' },
    ...initialDates,
  });
  // Begins without an item, and names the form by its project, so the forms of two projects have
  // different names.
  const { form, record, save } = useItemForm({
    name: `milestone ${projectId}`,
    resolver: milestoneResolver(milestoneFormSchema),
    item: undefined,
    valuesOf: (milestone: Milestone | undefined) => (milestone ? milestoneValuesOf(milestone) : initial),
    // The form has no field for the project, so its id is added here. Sending goes through
    // `creation`, which lives as long as this component and so sees each attempt made from it.
    create: (values) => creation.send({ ...milestoneContentOf(values), projectId }, create),
    // `seen` is passed on as it came; only the changed form values are turned into what the update
    // takes.
    update: ({ seen, change }) => update({ seen, change: milestoneChangeOf(change) }),
  });
  const { isSubmitting } = form.formState;

  const submit = async (values: MilestoneFormValues) => {
    // `disabled` is checked here as well, as a form can be submitted by other ways than its
    // button. If `save` answers false, nothing is called and the entries stay. The form library
    // waits for this promise, which keeps `isSubmitting` true for as long as the storing takes.
    if (!disabled && (await save(values))) onCreated();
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
          <MilestoneFields
            form={form}
            record={record}
            disabled={disabled}
            classNamesOf={milestoneCreateFieldClasses}
          />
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
