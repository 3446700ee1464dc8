import { AppModal } from '../core/controls/app-modal.tsx';
import { UnsavedWorkScope, useLeaveForms } from '../core/forms/unsaved-work.tsx';
import { useTranslation } from '../core/language/use-translation.ts';
import { MilestoneCreateForm } from './milestone-create-form.tsx';

type Props = {
  projectId: string;
  /** Open while there are any. */
  dates: { startDate: string; endDate: string } | undefined;
  disabled: boolean;
  onClose: () => void;
  onCreated: () => void;
};

export function MilestoneCreateDialog(props: Props) {
  return (
    <UnsavedWorkScope>
      <Dialog {...props} />
    </UnsavedWorkScope>
  );
}

function Dialog({ projectId, dates, disabled, onClose, onCreated }: Props) {
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const close = () => leaveForm(onClose);
  return (
    <AppModal opened={dates !== undefined} onClose={close} size="lg" title={t('milestones.create')}>
      <MilestoneCreateForm
        projectId={projectId}
        initialDates={dates}
        disabled={disabled}
        onBack={close}
        onCreated={() => {
          onClose();
          onCreated();
        }}
      />
    </AppModal>
  );
}
