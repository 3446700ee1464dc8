/*
 * Shows the status form in a dialog and keeps both busy while a change is being stored. The form
 * hands its reason to `confirm`, which passes it on to `onConfirm` and turns further confirmations
 * away until that call has settled. Whether the dialog is open is decided outside, through
 * `opened`.
 */
import { useState } from 'react';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { StatusChangeForm, statusChangeTitle } from './status-change-form.tsx';

type Props = {
  milestone: Milestone;
  nextStatus: MilestoneStatus;
  opened: boolean;
  isPending?: boolean;
  onClose: () => void;
  /** Closes the dialog once the change is stored. A failure is told by whoever stores it. */
  onConfirm: (reason: string) => Promise<unknown>;
};

/** Asks for the reason before a milestone's status changes. */
export function MilestoneStatusChangeModal({ opened, isPending = false, onClose, ...change }: Props) {
  const { t } = useTranslation();
  const [isSubmitting, setIsSubmitting] = useState(false);
  // Either flag is enough: the owner may be storing already, or the confirmation sent from here is
  // still on its way.
  const isBusy = isPending || isSubmitting;

  const confirm = async (reason: string) => {
    if (isBusy) return;
    setIsSubmitting(true);
    await awaitSuccess(change.onConfirm(reason));
    // The outcome isn't looked at here, as closing belongs to `onConfirm`.
    setIsSubmitting(false);
  };
  return (
    <FormDialog
      className="vostrel-milestone-status-change-modal"
      title={t(statusChangeTitle(change.nextStatus))}
      opened={opened}
      isBusy={isBusy}
      onClose={onClose}
    >
      <StatusChangeForm {...change} isBusy={isBusy} onClose={onClose} onConfirm={confirm} />
    </FormDialog>
  );
}
