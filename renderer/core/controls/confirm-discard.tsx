import { Text } from '@mantine/core';
import { modals } from '@mantine/modals';
import { useCallback } from 'react';
import { useTranslation } from '../language/use-translation.ts';

const modalPart = (name: string) => `vostrel-desktop-workspace__modal-${name}`;

/** The parts of a dialog or drawer of the workspace, as the widget kit's `classNames` take them. */
export const WORKSPACE_MODAL_CLASSES = {
  root: modalPart('root'),
  overlay: modalPart('overlay'),
  content: modalPart('content'),
  body: modalPart('body'),
  header: modalPart('header'),
  title: modalPart('title'),
  close: modalPart('close'),
};

export type DiscardQuestion = {
  /** The class of the question's text, which names the place that asks. */
  messageClass: string;
  onDiscard: () => void;
};

/** Asks before typed text is lost; closing the question in any way keeps everything as it is. */
export function useConfirmDiscard(): (question: DiscardQuestion) => void {
  const { t } = useTranslation();
  return useCallback(
    ({ messageClass, onDiscard }) => {
      modals.openConfirmModal({
        title: t('desktopWorkspace.unsavedTitle'),
        children: (
          <Text size="sm" className={messageClass}>
            {t('desktopWorkspace.unsavedMessage')}
          </Text>
        ),
        labels: { confirm: t('desktopWorkspace.discard'), cancel: t('common.cancel') },
        confirmProps: { color: 'red' },
        cancelProps: { 'data-autofocus': true },
        closeButtonProps: { 'aria-label': t('common.close') },
        classNames: WORKSPACE_MODAL_CLASSES,
        onConfirm: onDiscard,
      });
    },
    [t],
  );
}
