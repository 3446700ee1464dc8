import { useState } from 'react';
import { AppModal } from '../../core/controls/app-modal.tsx';
import { UnsavedWorkScope, useLeaveForms } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RecordStatusForm, type RecordStatusFormProps } from './record-status-form.tsx';

type Props = Omit<RecordStatusFormProps, 'onCancel' | 'onSaved' | 'onBusyChange'> & {
  opened: boolean;
  onClose: () => void;
};

/** Changes the overall status of a record, with a comment that its memos keep. */
export function RecordStatusModal(props: Props) {
  return (
    <UnsavedWorkScope>
      <Dialog {...props} />
    </UnsavedWorkScope>
  );
}

function Dialog({ opened, onClose, ...record }: Props) {
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const [isSaving, setIsSaving] = useState(false);
  const close = () => {
    if (!isSaving) leaveForm(onClose);
  };
  return (
    <AppModal opened={opened} onClose={close} size="lg" title={t('testRunners.statusUpdateModalTitle')}>
      <RecordStatusForm {...record} onCancel={close} onSaved={onClose} onBusyChange={setIsSaving} />
    </AppModal>
  );
}
