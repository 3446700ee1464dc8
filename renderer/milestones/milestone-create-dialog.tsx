/*
 * Opens the form for a new milestone whenever there are dates to start from, and closes once these
 * are gone. Cancelling asks `leaveForm` first, while a finished creation closes directly.
 */
import { FormDialog } from '../core/forms/form-dialog.tsx';
import { useLeaveForms } from '../core/forms/unsaved-work.tsx';
import { useTranslation } from '../core/language/use-translation.ts';
import { MilestoneCreateForm } from './milestone-create-form.tsx';

type Props = {
  projectId: string;
  /** Open while there are any. */
  dates: { startDate: string; endDate: string } | undefined;
  disabled: boolean;
  onClose: () => void;
};

export function MilestoneCreateDialog({ dates, onClose, ...form }: Props) {
  const { t } = useTranslation();
  return (
    <FormDialog opened={dates !== undefined} onClose={onClose} size="lg" title={t('milestones.create')}>
      <Form {...form} dates={dates} onClose={onClose} />
    </FormDialog>
  );
}

/**
 * A component of its own, so that `useLeaveForms` runs inside the dialog and not around it.
 */
function Form({ dates, onClose, ...form }: Props) {
  const leaveForm = useLeaveForms();
  return (
    <MilestoneCreateForm
      {...form}
      initialDates={dates}
      onBack={() => leaveForm(onClose)}
      onCreated={onClose}
    />
  );
}
