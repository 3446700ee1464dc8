import { useQuery } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { useOnlineStatus } from '../../transport/online-status.ts';
import { discoveryClient } from './discovery-client.ts';
import { discoveryKeys } from './discovery-keys.ts';

/** What the exploration of a project on this computer is doing, also while its page is hidden. */
export function useDiscoveryState(projectId: string) {
  const isOnline = useOnlineStatus();
  const scope = useDesktopScope();
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: discoveryKeys.state(scope, projectId),
    queryFn: () => discoveryClient.read({ projectId }),
    enabled: isOnline && projectId !== '',
    gcTime: 0,
    refetchInterval: ({ state: { data } }) =>
      !data || data.phase === 'IDLE' || data.phase === 'FINISHED' ? 10_000 : 2000,
    refetchIntervalInBackground: true,
  });
}
