import { useQuery } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { discoveryClient } from './discovery-client.ts';
import { discoveryUiKey } from './discovery-keys.ts';
import { isFinalRefusal } from './is-final-refusal.ts';

/** Whether apps can be explored at all, and on which platforms. */
export function useDiscoveryAvailability(projectId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: [...discoveryUiKey(scope, projectId), 'availability'],
    queryFn: ({ signal }) => discoveryClient.availability(projectId, signal),
    enabled: enabled && projectId !== '',
    // Nothing can be started before this is known.
    refetchInterval: ({ state: { error } }) => error !== null && !isFinalRefusal(error) && 10_000,
  });
}
