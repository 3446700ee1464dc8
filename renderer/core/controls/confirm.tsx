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

type Question = {
  title: string;
  message: string;
  /** Names the place that asks. */
  messageClass?: string;
  /** What the button says that goes ahead. */
  action: string;
  onConfirm: () => void;
};

/** Asks before something is lost; closing the question in any way keeps everything as it is. */
export function useConfirm(): (question: Question) => void {
  const { t } = useTranslation();
  return useCallback(
    ({ title, message, messageClass, action, onConfirm }) => {
      modals.openConfirmModal({
        title,
        children: (
          <Text size="sm" className={messageClass}>
            {message}
          </Text>
        ),
        labels: { confirm: action, cancel: t('common.cancel') },
        confirmProps: { color: 'red' },
        cancelProps: { 'data-autofocus': true },
        classNames: WORKSPACE_MODAL_CLASSES,
        onConfirm,
      });
    },
    [t],
  );
}
