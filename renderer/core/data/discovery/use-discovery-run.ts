import { useQuery } from '@tanstack/react-query';
import { DESKTOP_QUERY_DEFAULTS, type DesktopScope } from '../../transport/desktop-scope.ts';
import { discoveryClient } from './discovery-client.ts';
import { discoveryUiKey } from './discovery-keys.ts';

const runQuery = { ...DESKTOP_QUERY_DEFAULTS, gcTime: 0 };

/** A run as the service records it. */
export function useDiscoveryRun(
  scope: DesktopScope,
  projectId: string,
  runId: string,
  enabled: boolean,
  poll: boolean,
) {
  return useQuery({
    ...runQuery,
    queryKey: [...discoveryUiKey(scope, projectId), 'run', runId],
    queryFn: ({ signal }) => discoveryClient.run(projectId, runId, signal),
    enabled: enabled && runId !== '',
    refetchInterval: poll && 3000,
  });
}

/** What a run has left in the project. */
export function useDiscoveryResults(scope: DesktopScope, projectId: string, runId: string, enabled: boolean) {
  return useQuery({
    ...runQuery,
    queryKey: [...discoveryUiKey(scope, projectId), 'results', runId],
    queryFn: ({ signal }) => discoveryClient.results(projectId, runId, signal),
    enabled: enabled && runId !== '',
  });
}
