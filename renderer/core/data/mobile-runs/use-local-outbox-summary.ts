import { useQuery } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import type { DesktopScope } from '../../transport/desktop-scope.ts';
import { localOutboxClient } from './local-outbox-client.ts';

export const localOutboxQueryKeys = {
  root: ({ serverUrl, userId }: DesktopScope) => ['desktop-local-outbox', serverUrl, userId],
};

/** What still waits on this computer, for the account and for one run; offline it matters most. */
export function useLocalOutboxSummary(projectId: string, runId: string, enabled: boolean) {
  const scope = useDesktopScope();
  const { userId, serverUrl } = scope;
  const selection = projectId !== '' && runId !== '' ? { projectId, runId } : null;
  return useQuery({
    queryKey: [...localOutboxQueryKeys.root(scope), projectId, runId],
    queryFn: () => localOutboxClient.summary({ userId, serverUrl, selection }),
    enabled: enabled && userId !== '',
    networkMode: 'always',
    retry: false,
    staleTime: 0,
    refetchInterval: 30_000,
  });
}
