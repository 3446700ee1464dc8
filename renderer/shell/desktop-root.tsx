/*
 * Provides the query cache to the application and swaps it for a new one at each session boundary.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { useCallback, useRef, useState } from 'react';
import { createSessionQueryClient, retireQueryClient } from '../core/session/session-query-client.ts';
import { DesktopApp } from './desktop-app.tsx';

/** Holds one cache for each signed-in session; the application itself outlives them. */
export function DesktopRoot() {
  const [client, setClient] = useState(createSessionQueryClient);
  // Lets `renewClient` reach the current client without depending on it, so the callback keeps its
  // identity across renewals.
  const heldClient = useRef(client);

  const renewClient = useCallback(() => {
    retireQueryClient(heldClient.current);
    heldClient.current = createSessionQueryClient();
    setClient(heldClient.current);
  }, []);

  return (
    <QueryClientProvider client={client}>
      <DesktopApp onSessionBoundary={renewClient} />
    </QueryClientProvider>
  );
}
