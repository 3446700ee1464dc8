import { useRef, useState } from 'react';
import { useCreateDesign } from '../../core/data/designs/designs.ts';
import { useUploadFile } from '../../core/data/files/file-uploads.ts';
import { requireData } from '../../core/transport/require-data.ts';
import { DesignEditorForm, type DesignEditorFormProps } from './design-editor-form.tsx';
import { DesignsUnsavedError, type DesignValues } from './design-form-values.ts';

type Props = Pick<
  DesignEditorFormProps,
  'layout' | 'projectId' | 'maxUploadFiles' | 'onCancel' | 'onDirtyChange' | 'onBusyChange'
> & {
  /** Called after a successful save. */
  onClose: () => void;
};

export function DesignCreateForm({ projectId, onClose, onCancel = onClose, ...form }: Props) {
  const { mutateAsync: create } = useCreateDesign();
  const { mutateAsync: upload } = useUploadFile();
  const [keepAdding, setKeepAdding] = useState(false);
  /** Lets the service recognise a design that is sent again after a lost reply. */
  const keys = useRef(new Map<string, string>());

  async function save(values: DesignValues | DesignValues[], { keepOpen }: { keepOpen: boolean }) {
    const designs = Array.isArray(values) ? values : [values];
    const slots: string[] = [];
    for (const [index, design] of designs.entries()) {
      const slot = `${index}:${JSON.stringify({ ...design, projectId })}`;
      const idempotencyKey = keys.current.get(slot) ?? crypto.randomUUID();
      keys.current.set(slot, idempotencyKey);
      slots.push(slot);
      try {
        await create({ ...design, projectId, idempotencyKey });
      } catch (error) {
        throw new DesignsUnsavedError(index, error);
      }
    }
    for (const slot of slots) keys.current.delete(slot);
    if (!keepOpen) onClose();
  }

  return (
    <DesignEditorForm
      {...form}
      projectId={projectId}
      onSave={save}
      onUploadImage={async (file, options) =>
        requireData((await upload({ file, projectId, purpose: 'design', ...options })).data)
      }
      onCancel={onCancel}
      keepAdding={keepAdding}
      onKeepAddingChange={setKeepAdding}
    />
  );
}
