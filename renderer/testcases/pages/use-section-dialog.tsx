import { type ComponentProps, type ReactNode, useState } from 'react';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { SectionTitleModal } from './section-title-modal.tsx';

type Form = Omit<ComponentProps<typeof SectionTitleModal>, 'onCancel' | 'onSubmit'> & {
  title: string;
  /** Answers the id of a section that is new. */
  onSubmit: (title: string) => Promise<string> | undefined;
};

/**
 * The dialog in which a section gets its title. It isn't one of the shared dialogs, of which only one shows at a time:
 * a message about a failure would replace the form and lose what was typed.
 */
export function useSectionDialog(onAdded: (sectionId: string) => void): [(form: Form) => void, ReactNode] {
  const [form, setForm] = useState<Form & { count: number }>();
  const [isOpen, setIsOpen] = useState(false);
  const [isSaving, setIsSaving] = useState(false);
  const [addedId, setAddedId] = useState<string>();

  function open(wanted: Form): void {
    // Another form, as the last one may still be fading out.
    setForm((before) => ({ ...wanted, count: (before?.count ?? 0) + 1 }));
    setAddedId(undefined);
    setIsOpen(true);
  }
  async function save(submit: Form['onSubmit'], title: string): Promise<void> {
    setIsSaving(true);
    try {
      setAddedId(await submit(title));
      setIsOpen(false);
    } finally {
      setIsSaving(false);
    }
  }
  const dialog = (
    <FormDialog
      opened={isOpen}
      isBusy={isSaving}
      onClose={() => setIsOpen(false)}
      returnFocus={!addedId}
      onExitTransitionEnd={() => addedId && onAdded(addedId)}
      title={form?.title}
    >
      {form && (
        <SectionTitleModal
          {...form}
          key={form.count}
          onSubmit={(title) => save(form.onSubmit, title)}
          onCancel={() => setIsOpen(false)}
        />
      )}
    </FormDialog>
  );
  return [open, dialog];
}
