import { Modal } from '@mantine/core';
import { ModalsProvider } from '@mantine/modals';
import { Notifications } from '@mantine/notifications';
import { QueryClientProvider } from '@tanstack/react-query';
import { useCallback, useRef, useState } from 'react';
import { useTranslation } from '../language/use-translation.ts';
import { createSessionQueryClient, retireQueryClient } from '../session/session-query-client.ts';
import { DesktopApp } from './desktop-app.tsx';

/** Holds one cache for each signed-in session; dialogs, notices and the application itself outlive them. */
export function DesktopRoot() {
  const { t } = useTranslation();
  const [client, setClient] = useState(createSessionQueryClient);
  const heldClient = useRef(client);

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
          modalProps={{ stackId: 'message', closeButtonProps: { 'aria-label': t('common.close') } }}
        >
          <Notifications
            className="vostrel-desktop-notification"
            classNames={{ notification: 'vostrel-desktop-notification__item' }}
          />
          <DesktopApp onSessionBoundary={renewClient} />
        </ModalsProvider>
      </Modal.Stack>
    </QueryClientProvider>
  );
}
