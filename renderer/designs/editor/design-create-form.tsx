import { useRef, useState } from 'react';
import { useCreateDesign, useCreateDesignInPassing } from '../../core/data/designs/designs.ts';
import { useUploadFile } from '../../core/data/files/file-uploads.ts';
import { patiently } from '../../core/data/writes/repeat-passing.ts';
import { requireData } from '../../core/transport/require-data.ts';
import { DesignEditorForm, type DesignEditorFormProps } from './design-editor-form.tsx';
import { contentOf, DesignsUnsavedError } from './design-form-values.ts';

type Props = Pick<
  DesignEditorFormProps,
  'layout' | 'projectId' | 'maxUploadFiles' | 'onCancel' | 'onBusyChange'
> & {
  /** Called after a successful save. */
  onClose: () => void;
};

export function DesignCreateForm({ projectId, onClose, onCancel = onClose, ...form }: Props) {
  const { mutateAsync: createOne } = useCreateDesign();
  const { mutateAsync: createOneOfMany } = useCreateDesign(patiently);
  const { mutate: createInPassing } = useCreateDesignInPassing();
  const { mutateAsync: upload } = useUploadFile();
  const [keepAdding, setKeepAdding] = useState(false);
  /** Lets the service recognise a design that is sent again, after a lost reply or an import in which others failed. */
  const keys = useRef(new Map<string, string>());

  const save: DesignEditorFormProps['onSave'] = async (designs, { keepOpen, onCreated }) => {
    const slots: string[] = [];
    const create = designs.length > 1 ? createOneOfMany : createOne;
    for (const [index, values] of designs.entries()) {
      const design = { ...contentOf(values), projectId };
      let slot = JSON.stringify(design);
      while (slots.includes(slot)) slot += ' again';
      const idempotencyKey = keys.current.get(slot) ?? crypto.randomUUID();
      keys.current.set(slot, idempotencyKey);
      slots.push(slot);
      try {
        await create({ ...design, idempotencyKey });
        onCreated?.(index + 1);
      } catch (error) {
        throw new DesignsUnsavedError(index, error);
      }
    }
    if (keepOpen) return;
    for (const slot of slots) keys.current.delete(slot);
    onClose();
  };

  return (
    <DesignEditorForm
      {...form}
      projectId={projectId}
      onSave={save}
      onSaveInPassing={(design) =>
        createInPassing({ ...contentOf(design), projectId, idempotencyKey: crypto.randomUUID() })
      }
      onUploadImage={async (file, options) =>
        requireData((await upload({ file, projectId, purpose: 'design', ...options })).data)
      }
      onCancel={onCancel}
      keepAdding={keepAdding}
      onKeepAddingChange={setKeepAdding}
    />
  );
}
