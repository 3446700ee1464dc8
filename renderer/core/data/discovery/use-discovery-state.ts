import { useQuery } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { discoveryClient } from './discovery-client.ts';
import { discoveryKeys } from './discovery-keys.ts';

/** What the exploration of a project on this computer is doing, also while its page is hidden or the network is away. */
export function useDiscoveryState(projectId: string) {
  const scope = useDesktopScope();
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: discoveryKeys.state(scope, projectId),
    queryFn: () => discoveryClient.read({ projectId }),
    networkMode: 'always',
    enabled: projectId !== '',
    gcTime: 0,
    refetchInterval: ({ state: { data } }) =>
      !data || data.phase === 'IDLE' || data.phase === 'FINISHED' ? 10_000 : 2000,
    refetchIntervalInBackground: true,
  });
}
