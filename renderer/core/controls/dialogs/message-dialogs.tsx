import { Modal } from '@mantine/core';
import { useDidUpdate } from '@mantine/hooks';
import { ModalsProvider, useModals } from '@mantine/modals';
import { type PropsWithChildren, useEffect } from 'react';
import { useTranslation } from '../../language/use-translation.ts';
import { endMessage, followMessage, holdFocus, messageMark } from '../focus/held-focus.ts';

/** Shows messages and questions. One that opens over a dialog hides that dialog, which then comes back as it was. */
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

/** A component of its own, so that the content isn't rendered anew for each message. */
function MessageFocus() {
  const isShown = useModals().modals.length > 0;
  useDidUpdate(() => followMessage(isShown), [isShown]);
  return null;
}
