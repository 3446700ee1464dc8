import { useQuery } from '@tanstack/react-query';
import { DESKTOP_QUERY_DEFAULTS, type DesktopScope } from '../../transport/desktop-scope.ts';
import { discoveryClient } from './discovery-client.ts';
import { discoveryUiKey } from './discovery-keys.ts';

/** Whether apps can be explored at all, and on which platforms. */
export function useDiscoveryAvailability(scope: DesktopScope, projectId: string, enabled: boolean) {
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: [...discoveryUiKey(scope, projectId), 'availability'],
    queryFn: ({ signal }) => discoveryClient.availability(projectId, signal),
    enabled: enabled && projectId !== '',
  });
}
