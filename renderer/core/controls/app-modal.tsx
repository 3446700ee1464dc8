import { Modal, type ModalProps } from '@mantine/core';
import { useFocusReturn } from '@mantine/hooks';
import { useId } from 'react';
import { useTranslation } from '../language/use-translation.ts';
import { isFocusLost } from './is-focus-lost.ts';

/** A dialog over which a message may open: Escape and the focus belong to the one in front alone. */
export function AppModal({ opened, closeButtonProps, onExitTransitionEnd, ...modal }: ModalProps) {
  const { t } = useTranslation();
  // React's own: one that changes after the first render would leave a dialog in the stack that nobody can close.
  const stackId = useId();
  const returnFocus = useFocusReturn({ opened });
  return (
    <Modal
      {...modal}
      stackId={stackId}
      opened={opened}
      returnFocus={false}
      closeButtonProps={{ 'aria-label': t('common.close'), ...closeButtonProps }}
      // A message that closed together with the dialog has given the focus back to what is about to go.
      onExitTransitionEnd={() => {
        if (isFocusLost()) returnFocus();
        onExitTransitionEnd?.();
      }}
    />
  );
}
