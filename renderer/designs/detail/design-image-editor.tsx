import { useState } from 'react';
import { WORKSPACE_MODAL_CLASSES } from '../../core/controls/dialogs/confirm.tsx';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useUpdateDesign } from '../../core/data/designs/designs.ts';
import { useUploadFile } from '../../core/data/files/file-uploads.ts';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useLeaveForms } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { requireData } from '../../core/transport/require-data.ts';
import { DesignEditorForm } from '../editor/design-editor-form.tsx';
import { contentOf, type DesignValues } from '../editor/design-form-values.ts';
import { useUnusedFiles } from './use-unused-files.ts';

type Props = { projectId: string; design: Design; onClose: () => void };

export function DesignImageEditor({ opened, ...props }: Props & { opened: boolean }) {
  const { t } = useTranslation();
  const [isBusy, setIsBusy] = useState(false);
  return (
    <FormDialog
      opened={opened}
      onClose={props.onClose}
      isBusy={isBusy}
      closeOnClickOutside={false}
      title={t('designs.detail.imageEditorTitle')}
      size="lg"
      classNames={WORKSPACE_MODAL_CLASSES}
    >
      <Editor {...props} onBusyChange={setIsBusy} />
    </FormDialog>
  );
}

function Editor({
  projectId,
  design,
  onClose,
  onBusyChange,
}: Props & { onBusyChange: (busy: boolean) => void }) {
  const leaveForm = useLeaveForms();
  const { mutateAsync: upload } = useUploadFile();
  const { mutateAsync: update } = useUpdateDesign(projectId);
  const files = useUnusedFiles(projectId, design.id);
  const [isSaved, setIsSaved] = useState(false);

  async function save(change: Partial<DesignValues>, values: DesignValues): Promise<Design> {
    if (Object.keys(change).length === 0) return design;
    const { tagIds, ...seen } = contentOf(values);
    const tags = tagIds.map((id) => ({ id, name: id }));
    const saving = update({ seen: { ...design, ...seen, tags }, change: contentOf(change) });
    files.waitFor(saving);
    const stored = await saving;
    if (seen.imageKey) files.add(seen.imageKey);
    return stored;
  }

  return (
    <DesignEditorForm
      projectId={projectId}
      design={design}
      maxUploadFiles={1}
      isLoading={isSaved}
      onUploadImage={async (file, options) => {
        const stored = requireData((await upload({ file, projectId, purpose: 'design', ...options })).data);
        files.add(stored.key);
        return stored;
      }}
      onUpdate={save}
      onUpdated={() => {
        setIsSaved(true);
        onClose();
      }}
      onCancel={() => leaveForm(onClose)}
      onBusyChange={onBusyChange}
    />
  );
}
