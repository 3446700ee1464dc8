import { Modal } from '@mantine/core';
import { useDidUpdate } from '@mantine/hooks';
import { ModalsProvider, useModals } from '@mantine/modals';
import { type PropsWithChildren, useEffect } from 'react';
import { useTranslation } from '../../language/use-translation.ts';
import { endMessage, followMessage, holdFocus, messageMark } from '../focus/held-focus.ts';

/** Room for messages and questions. One that opens over a dialog takes its place, and leaves all as it was. */
export function MessageDialogs({ children }: PropsWithChildren) {
  const { t } = useTranslation();
  useEffect(holdFocus, []);
  return (
    // Escape and focus belong to the topmost one alone.
    <Modal.Stack>
      <ModalsProvider
        modalProps={{
          ...messageMark,
          stackId: 'message',
          closeButtonProps: { 'aria-label': t('common.close') },
          onExitTransitionEnd: endMessage,
        }}
      >
        <MessageFocus />
        {children}
      </ModalsProvider>
    </Modal.Stack>
  );
}

/** Stands beside the content, which need not render anew for each message. */
function MessageFocus() {
  const isShown = useModals().modals.length > 0;
  useDidUpdate(() => followMessage(isShown), [isShown]);
  return null;
}
