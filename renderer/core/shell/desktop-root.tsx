import { Modal } from '@mantine/core';
import { ModalsProvider } from '@mantine/modals';
import { Notifications } from '@mantine/notifications';
import { QueryClientProvider } from '@tanstack/react-query';
import { useCallback, useEffect, useRef, useState } from 'react';
import { giveFocusBack, holdFocus, messageMark } from '../controls/held-focus.ts';
import { useTranslation } from '../language/use-translation.ts';
import { createSessionQueryClient, retireQueryClient } from '../session/session-query-client.ts';
import { DesktopApp } from './desktop-app.tsx';

/** Holds one cache for each signed-in session; dialogs, notices and the application itself outlive them. */
export function DesktopRoot() {
  const { t } = useTranslation();
  const [client, setClient] = useState(createSessionQueryClient);
  const heldClient = useRef(client);

  useEffect(holdFocus, []);

  const renewClient = useCallback(() => {
    retireQueryClient(heldClient.current);
    heldClient.current = createSessionQueryClient();
    setClient(heldClient.current);
  }, []);

  return (
    <QueryClientProvider client={client}>
      {/* A message over a dialog takes its place: Escape and focus belong to the topmost one alone. */}
      <Modal.Stack>
        <ModalsProvider
          modalProps={{
            ...messageMark,
            stackId: 'message',
            closeButtonProps: { 'aria-label': t('common.close') },
            onExitTransitionEnd: giveFocusBack,
          }}
        >
          {/* Over the header, as what was just done stands below and goes on there. */}
          <Notifications
            position="top-center"
            className="vostrel-desktop-notification"
            classNames={{ notification: 'vostrel-desktop-notification__item' }}
          />
          <DesktopApp onSessionBoundary={renewClient} />
        </ModalsProvider>
      </Modal.Stack>
    </QueryClientProvider>
  );
}
