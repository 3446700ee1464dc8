import { ModalsProvider } from '@mantine/modals';
import { Notifications } from '@mantine/notifications';
import { QueryClientProvider } from '@tanstack/react-query';
import { useCallback, useRef, useState } from 'react';
import { createSessionQueryClient, retireQueryClient } from '../session/session-query-client.ts';
import { DesktopApp } from './desktop-app.tsx';

/** Holds one cache for each signed-in session; dialogs, notices and the application itself outlive them. */
export function DesktopRoot() {
  const [client, setClient] = useState(createSessionQueryClient);
  const heldClient = useRef(client);

  const renewClient = useCallback(() => {
    retireQueryClient(heldClient.current);
    heldClient.current = createSessionQueryClient();
    setClient(heldClient.current);
  }, []);

  return (
    <QueryClientProvider client={client}>
      <ModalsProvider>
        <Notifications
          className="vostrel-desktop-notification"
          classNames={{ notification: 'vostrel-desktop-notification__item' }}
        />
        <DesktopApp onSessionBoundary={renewClient} />
      </ModalsProvider>
    </QueryClientProvider>
  );
}
