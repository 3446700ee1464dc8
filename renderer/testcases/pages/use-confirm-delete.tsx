import { Text } from '@mantine/core';
import { modals } from '@mantine/modals';
import { useTranslation } from '../../core/language/use-translation.ts';

type Question = { title: string; text: string; consequence?: string; onConfirm: () => void };

/** Asks before something is deleted for good. */
export function useConfirmDelete(): (question: Question) => void {
  const { t } = useTranslation();
  return ({ title, text, consequence, onConfirm }) => {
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
      closeButtonProps: { 'aria-label': t('common.close') },
      onConfirm,
    });
  };
}
