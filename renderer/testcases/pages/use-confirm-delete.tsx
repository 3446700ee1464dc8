import { Text } from '@mantine/core';
import { modals } from '@mantine/modals';
import { isFocusLost } from '../../core/controls/is-focus-lost.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Question = { title: string; text: string; consequence?: string; onConfirm: () => void };

/** Asks before something is deleted for good. */
export function useConfirmDelete(): (question: Question) => void {
  const { t } = useTranslation();
  return ({ title, text, consequence, onConfirm }) => {
    const opener = document.activeElement;
    // The keys that follow are meant for the question, and the dialog takes a moment to get the focus.
    if (opener instanceof HTMLElement) opener.blur();
    let isConfirmed = false;
    modals.openConfirmModal({
      title,
      children: (
        <>
          <Text size="sm" style={{ overflowWrap: 'anywhere' }}>
            {text}
          </Text>
          {consequence && (
            <Text size="sm" c="dimmed" mt="xs">
              {consequence}
            </Text>
          )}
        </>
      ),
      labels: { confirm: t('common.delete'), cancel: t('common.cancel') },
      confirmProps: { color: 'red' },
      cancelProps: { 'data-autofocus': true },
      onConfirm: () => {
        isConfirmed = true;
      },
      onExitTransitionEnd: () => {
        // The widget kit gives no focus back from dialogs that stand in a stack.
        if (opener instanceof HTMLElement && isFocusLost()) opener.focus({ preventScroll: true });
        // Not before, or the message about a failure would take the focus from a dialog that is about to go.
        if (isConfirmed) onConfirm();
      },
    });
  };
}
