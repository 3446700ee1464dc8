import { QueryClientProvider } from '@tanstack/react-query';
import { useCallback, useRef, useState } from 'react';
import { MessageDialogs } from '../core/controls/dialogs/message-dialogs.tsx';
import { FailedWritesNotice } from '../core/controls/notices/failed-writes-notice.tsx';
import { Notices } from '../core/controls/notices/notices.tsx';
import { createSessionQueryClient, retireQueryClient } from '../core/session/session-query-client.ts';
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
      <MessageDialogs>
        <Notices />
        <FailedWritesNotice />
        <DesktopApp onSessionBoundary={renewClient} />
      </MessageDialogs>
    </QueryClientProvider>
  );
}
