import { useQuery } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { discoveryClient } from './discovery-client.ts';
import { discoveryUiKey } from './discovery-keys.ts';

const runQuery = { ...DESKTOP_QUERY_DEFAULTS, gcTime: 0 };

/** A run as the service records it. */
export function useDiscoveryRun(projectId: string, runId: string, enabled: boolean, poll: boolean) {
  const scope = useDesktopScope();
  return useQuery({
    ...runQuery,
    queryKey: [...discoveryUiKey(scope, projectId), 'run', runId],
    queryFn: ({ signal }) => discoveryClient.run(projectId, runId, signal),
    enabled: enabled && runId !== '',
    refetchInterval: poll && 3000,
  });
}

export function useDiscoveryResults(projectId: string, runId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return useQuery({
    ...runQuery,
    queryKey: [...discoveryUiKey(scope, projectId), 'results', runId],
    queryFn: ({ signal }) => discoveryClient.results(projectId, runId, signal),
    enabled: enabled && runId !== '',
  });
}
