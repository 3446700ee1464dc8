import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MilestoneEditForm } from './milestone-edit-form.tsx';
import { StatusChangeForm, statusChangeTitle } from './status-change-form.tsx';
import type { MilestoneEdit } from './use-milestone-edit.ts';

type Props = { milestone: Milestone; edit: MilestoneEdit; isPending: boolean; readOnly: boolean };

/** Edits a milestone. When its status changes, the same dialog then asks why. */
export function MilestoneEditDialog({ milestone, edit, isPending, readOnly }: Props) {
  const { t } = useTranslation();
  const { nextStatus } = edit;
  const goBack = nextStatus ? edit.reconsider : edit.close;
  return (
    <FormDialog
      className={nextStatus ? 'vostrel-milestone-status-change-modal' : undefined}
      title={t(nextStatus ? statusChangeTitle(nextStatus) : 'milestones.edit')}
      size="lg"
      opened={edit.isOpen}
      isBusy={isPending}
      onClose={goBack}
    >
      {nextStatus ? (
        <StatusChangeForm
          milestone={milestone}
          nextStatus={nextStatus}
          isBusy={isPending}
          onClose={goBack}
          onConfirm={edit.confirm}
        />
      ) : (
        <MilestoneEditForm
          form={edit.form}
          isPending={isPending}
          readOnly={readOnly}
          onSubmit={edit.submit}
          onClose={goBack}
        />
      )}
    </FormDialog>
  );
}
