import { Modal } from '@mantine/core';
import { type ComponentProps, type ReactNode, useState } from 'react';
import { useClosingKey } from '../../core/controls/pages/use-closing-key.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { SectionTitleModal } from './section-title-modal.tsx';

type Form = Omit<ComponentProps<typeof SectionTitleModal>, 'onCancel' | 'onSubmit'> & {
  title: string;
  /** Answers the id of a section that is new. */
  onSubmit: (title: string) => Promise<string | undefined>;
};

/**
 * The dialog in which a section gets its title. It isn't one of the shared dialogs, of which only one shows at a time:
 * a message about a failure would replace the form and lose what was typed.
 */
export function useSectionDialog(onAdded: (sectionId: string) => void): [(form: Form) => void, ReactNode] {
  const { t } = useTranslation();
  const [form, setForm] = useState<Form & { key: number }>();
  const [isOpen, setIsOpen] = useState(false);
  const [addedId, setAddedId] = useState<string>();
  const close = () => setIsOpen(false);
  useClosingKey(isOpen, close, 'dialog');

  function open(wanted: Form): void {
    // The new key makes another form, as the last one may still be fading out.
    setForm((before) => ({ ...wanted, key: (before?.key ?? 0) + 1 }));
    setAddedId(undefined);
    setIsOpen(true);
  }
  const dialog = (
    <Modal
      opened={isOpen}
      onClose={close}
      closeOnEscape={false}
      returnFocus={!addedId}
      onExitTransitionEnd={() => addedId && onAdded(addedId)}
      title={form?.title}
      closeButtonProps={{ 'aria-label': t('common.close') }}
    >
      {form && (
        <SectionTitleModal
          key={form.key}
          initialTitle={form.initialTitle}
          description={form.description}
          submitLabel={form.submitLabel}
          onSubmit={async (title) => {
            setAddedId(await form.onSubmit(title));
            close();
          }}
          onCancel={close}
        />
      )}
    </Modal>
  );
  return [open, dialog];
}
