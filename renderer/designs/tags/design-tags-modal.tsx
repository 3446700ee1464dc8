/*
 * Puts the tags form into a dialog that a click outside doesn't close. The form reports when it is
 * saving or creating a tag, and that flag is held here because FormDialog, which needs it as
 * isBusy, stands above the form.
 */
import { useState } from 'react';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignTagsForm } from './design-tags-form.tsx';

type Props = { projectId: string; designId: string; opened: boolean; onClose: () => void };

/** Gives a design other tags, all with one save. */
export function DesignTagsModal({ projectId, designId, opened, onClose }: Props) {
  const { t } = useTranslation();
  const [isBusy, setIsBusy] = useState(false);
  return (
    <FormDialog
      opened={opened}
      onClose={onClose}
      isBusy={isBusy}
      title={t('workspace.tags.modal.title')}
      centered
      size="md"
      closeOnClickOutside={false}
      data-design-selection-preserve
    >
      <DesignTagsForm projectId={projectId} designId={designId} onClose={onClose} onBusyChange={setIsBusy} />
    </FormDialog>
  );
}
