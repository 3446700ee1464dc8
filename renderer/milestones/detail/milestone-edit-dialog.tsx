/*
 * Frames the edit form and holds which of its two steps is showing. The form reports a changed
 * status up to here, and the dialog hands it back as nextStatus, which switches the title, the
 * class and what closing does. In the reason step, closing leads back to the fields instead of out
 * of the dialog.
 */
import { useState } from 'react';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MilestoneEditForm } from './milestone-edit-form.tsx';
import { statusChangeTitle } from './status-change-form.tsx';

type Props = {
  milestone: Milestone;
  opened: boolean;
  /** Another one for each opening. */
  formKey: number;
  readOnly: boolean;
  onClose: () => void;
};

/** Edits a milestone. When its status changes, the same dialog then asks why. */
export function MilestoneEditDialog({ milestone, opened, formKey, readOnly, onClose }: Props) {
  const { t } = useTranslation();
  // Stays while the dialog closes.
  const [chosen, setChosen] = useState<{ formKey: number; status: MilestoneStatus | undefined }>();
  // A choice counts only for the opening it was made in: DONE chosen under key 1 is ignored under
  // key 2, so the dialog opens on the fields.
  const nextStatus = chosen?.formKey === formKey ? chosen.status : undefined;
  const setNextStatus = (status: MilestoneStatus | undefined) => setChosen({ formKey, status });
  const [isSaving, setIsSaving] = useState(false);
  return (
    <FormDialog
      className={nextStatus ? 'vostrel-milestone-status-change-modal' : undefined}
      title={t(nextStatus ? statusChangeTitle(nextStatus) : 'milestones.edit')}
      size="lg"
      opened={opened}
      isBusy={isSaving}
      onClose={nextStatus ? () => setNextStatus(undefined) : onClose}
    >
      <MilestoneEditForm
        key={formKey}
        milestone={milestone}
        nextStatus={nextStatus}
        onNextStatusChange={setNextStatus}
        readOnly={readOnly}
        onBusyChange={setIsSaving}
        onClose={onClose}
      />
    </FormDialog>
  );
}
