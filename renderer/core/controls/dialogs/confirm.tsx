import { Text } from '@mantine/core';
import { modals } from '@mantine/modals';
import { type ReactNode, useCallback } from 'react';
import { useTranslation } from '../../language/use-translation.ts';
import { keepKeysForMessage } from '../focus/held-focus.ts';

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
  /** What else the user loses by going ahead. */
  consequence?: string;
  /** What else has to be chosen before going ahead. */
  choice?: ReactNode;
  /** The text of the button that goes ahead; "Delete" unless given. */
  action?: string;
  /** The colour of that button; another than red where nothing is lost. */
  color?: string;
  onConfirm: () => void;
};

/** Asks before something is lost or paid for; closing the question in any way keeps everything as it is. */
export function useConfirm(): (question: Question) => void {
  const { t } = useTranslation();
  return useCallback(
    ({ title, message, messageClass, consequence, choice, action, color = 'red', onConfirm }) => {
      let isConfirmed = false;
      keepKeysForMessage();
      modals.openConfirmModal({
        title,
        children: (
          <>
            <Text size="sm" className={messageClass} style={{ overflowWrap: 'anywhere' }}>
              {message}
            </Text>
            {consequence && (
              <Text size="sm" c="dimmed" mt="xs">
                {consequence}
              </Text>
            )}
            {choice}
          </>
        ),
        labels: { confirm: action ?? t('common.delete'), cancel: t('common.cancel') },
        groupProps: { gap: 'xs' },
        confirmProps: { color },
        cancelProps: { 'data-autofocus': true },
        classNames: WORKSPACE_MODAL_CLASSES,
        // The button can still be pressed while the question fades.
        onConfirm: () => {
          if (!isConfirmed) onConfirm();
          isConfirmed = true;
        },
      });
    },
    [t],
  );
}
