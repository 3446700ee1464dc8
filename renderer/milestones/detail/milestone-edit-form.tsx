/*
 * Edits a milestone's fields and stores them, in one step or two. If the status is unchanged,
 * submit stores at once; otherwise it reports the new status to the parent, which passes it back
 * as nextStatus, and the form for a reason is drawn instead. Confirming there runs the same store
 * with the reason added. Both steps live in this one component, so the entered values outlast the
 * switch between them.
 */
import { Button, Group, Stack } from '@mantine/core';
import { useEffect } from 'react';
import { announce } from '../../core/controls/news/announce.ts';
import { useUpdateMilestone } from '../../core/data/milestones/change-milestone.ts';
import {
  type MilestoneFormValues,
  milestoneChangeOf,
  milestoneEditFormSchema,
  milestoneValuesOf,
} from '../../core/data/milestones/milestone-form.ts';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms, useOpenWork } from '../../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MilestoneConflicts } from '../milestone-conflicts.tsx';
import { MilestoneFields } from '../milestone-fields.tsx';
import { milestoneResolver } from '../milestone-resolver.ts';
import { StatusChangeForm } from './status-change-form.tsx';

type Props = {
  milestone: Milestone;
  /** The status that waits until the user had the chance to say why it changes. */
  nextStatus: MilestoneStatus | undefined;
  onNextStatusChange: (status: MilestoneStatus | undefined) => void;
  /** Nothing can be saved any more; what was entered stays in sight. */
  readOnly: boolean;
  onBusyChange: (isBusy: boolean) => void;
  onClose: () => void;
};

export function MilestoneEditForm(props: Props) {
  const { milestone, nextStatus, onNextStatusChange, readOnly, onBusyChange, onClose } = props;
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const { mutateAsync: update, isPending } = useUpdateMilestone();
  // Worked out anew from the milestone at each drawing, so submit compares with the status as it
  // is now known.
  const stored = milestoneValuesOf(milestone);
  const { form, record } = useKeptForm({
    name: `milestone details ${milestone.id}`,
    resolver: milestoneResolver(milestoneEditFormSchema),
    stored,
    // The question for a reason only leads back here, and asks for its own text alone.
    isUnsaved: () => nextStatus === undefined,
  });
  const { isDirty } = form.formState;
  useOpenWork(isDirty);
  useReportedFlag(isPending, onBusyChange);

  // With nextStatus DONE, settling a conflict can set the form's status to TESTING. The two then
  // differ and the question is dropped, as it asks about a change that is no longer wanted.
  const isGivenUp = nextStatus !== undefined && form.watch('status') !== nextStatus;
  useEffect(() => {
    // The user has kept a colleague's status, which needs no reason.
    if (isGivenUp) onNextStatusChange(undefined);
  }, [isGivenUp, onNextStatusChange]);

  // The last stage of both ways. The reason is left out when the status stays the same.
  const store = async (values: MilestoneFormValues, statusReason?: string) => {
    // The seen values are laid over the current milestone, so the update gets a whole record that
    // still says what the user started from. The answer is turned back into form values for the
    // kept record.
    const isStored = await record.save(values, async (change, seen) =>
      milestoneValuesOf(
        await update({ seen: { ...milestone, ...seen }, change: milestoneChangeOf(change), statusReason }),
      ),
    );
    // The dialog stays open and nothing is announced unless the save went through.
    if (!isStored) return;
    announce(t('common.news.saved', { title: values.title }));
    onClose();
  };
  const submit = async (values: MilestoneFormValues) => {
    if (readOnly || isPending) return;
    // With nothing changed, saving just closes. From TESTING to DONE nothing is stored yet; the
    // reason comes first.
    if (!isDirty) onClose();
    else if (values.status === stored.status) await store(values);
    else onNextStatusChange(values.status);
  };

  if (nextStatus)
    return (
      <StatusChangeForm
        milestone={milestone}
        nextStatus={nextStatus}
        isBusy={isPending}
        onClose={() => onNextStatusChange(undefined)}
        onConfirm={(reason) => form.handleSubmit((values) => store(values, reason))()}
      >
        <MilestoneConflicts record={record} />
      </StatusChangeForm>
    );
  return (
    <form noValidate onSubmit={form.handleSubmit(submit)}>
      <Stack>
        <MilestoneFields
          form={form}
          record={record}
          disabled={readOnly}
          classNamesOf={(field) => ({ root: `vostrel-milestone-detail-header__${field}` })}
        />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isPending} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isPending} disabled={readOnly}>
            {t('common.save')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
