import { useQuery } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { discoveryClient } from './discovery-client.ts';
import { discoveryUiKey } from './discovery-keys.ts';

/** Whether apps can be explored at all, and on which platforms. */
export function useDiscoveryAvailability(projectId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: [...discoveryUiKey(scope, projectId), 'availability'],
    queryFn: ({ signal }) => discoveryClient.availability(projectId, signal),
    enabled: enabled && projectId !== '',
  });
}
