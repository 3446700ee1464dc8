import { useQuery } from '@tanstack/react-query';
import { DESKTOP_QUERY_DEFAULTS, type DesktopScope } from '../../transport/desktop-scope.ts';
import { discoveryClient } from './discovery-client.ts';
import { discoveryKeys } from './discovery-keys.ts';

/** What the exploration of a project on this computer is doing, also while its page is hidden. */
export function useDiscoveryState(scope: DesktopScope, projectId: string, isOnline: boolean) {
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
