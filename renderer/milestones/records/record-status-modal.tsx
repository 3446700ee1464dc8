import { useState } from 'react';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RecordStatusForm, type RecordStatusFormProps } from './record-status-form.tsx';

type Props = Omit<RecordStatusFormProps, 'onBusyChange'> & {
  opened: boolean;
  /** Another one for each opening, as the last form may still be fading out. */
  formKey: number;
};

/** Changes the overall status of a record, with a comment that its memos keep. */
export function RecordStatusModal({ opened, formKey, ...form }: Props) {
  const { t } = useTranslation();
  const [isSaving, setIsSaving] = useState(false);
  return (
    <FormDialog
      opened={opened}
      onClose={form.onClose}
      isBusy={isSaving}
      size="lg"
      title={t('testRunners.statusUpdateModalTitle')}
    >
      <RecordStatusForm key={formKey} {...form} onBusyChange={setIsSaving} />
    </FormDialog>
  );
}
