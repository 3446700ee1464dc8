import { Alert, Button, Group, Text } from '@mantine/core';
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
import type { DesignValues } from '../editor/design-form-values.ts';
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
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const { mutateAsync: upload } = useUploadFile();
  const { mutateAsync: update, isPending } = useUpdateDesign(projectId);
  const files = useUnusedFiles(projectId, design.id);
  const [isDirty, setIsDirty] = useState(false);
  const [isSaved, setIsSaved] = useState(false);
  /** What the form began with; a newer state of the design replaces it only while nothing has been changed. */
  const [start, setStart] = useState(design);
  const isOutdated = design.updatedAt !== start.updatedAt && !isPending && !isSaved;
  if (isOutdated && !isDirty) setStart(design);

  async function save(values: DesignValues | DesignValues[]): Promise<void> {
    if (Array.isArray(values)) return;
    const payload = { ...values, expectedUpdatedAt: start.updatedAt };
    const saving = update({ id: design.id, payload });
    files.waitFor(saving);
    await saving;
    setIsSaved(true);
    if (start.imageKey) files.add(start.imageKey);
    onClose();
  }

  return (
    <DesignEditorForm
      projectId={projectId}
      design={start}
      maxUploadFiles={1}
      isLoading={isPending || isSaved}
      onUploadImage={async (file, options) => {
        const stored = requireData((await upload({ file, projectId, purpose: 'design', ...options })).data);
        files.add(stored.key);
        return stored;
      }}
      onSave={save}
      onCancel={() => leaveForm(onClose)}
      onDirtyChange={setIsDirty}
      onBusyChange={onBusyChange}
      notice={
        isOutdated &&
        isDirty && (
          <Alert color="yellow" w="100%" role="status">
            <Group justify="space-between">
              <Text size="sm">{t('designs.edit.outdated')}</Text>
              <Button variant="default" size="xs" onClick={() => setStart(design)}>
                {t('designs.edit.loadLatest')}
              </Button>
            </Group>
          </Alert>
        )
      }
    />
  );
}
