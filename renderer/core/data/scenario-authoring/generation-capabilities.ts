import { useQuery } from '@tanstack/react-query';
import { DiscoveryCapabilityReply } from '../../../../shared/contracts/discovery/discovery-capabilities.ts';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { isFinalFailure } from '../../transport/is-final-failure.ts';
import { automationQueryKeys } from '../mobile-runs/automation-query-keys.ts';
import { api } from '../service-calls.ts';

/** What the service's AI can do for a project. */
export async function fetchDiscoveryCapabilities(projectId: string, signal?: AbortSignal) {
  const path = `/projects/${encodeURIComponent(projectId)}/app-discovery/capabilities`;
  return DiscoveryCapabilityReply.parse((await api.get(path, undefined, { signal })).data);
}

type Options = {
  enabled: boolean;
  /** Reads it again after so many milliseconds, until it is refused. */
  interval?: number;
};

export function useGenerationCapabilities(projectId: string, { enabled, interval }: Options) {
  const scope = useDesktopScope();
  return useQuery({
    queryKey: [...automationQueryKeys.root(scope, projectId), 'generation-capabilities'],
    queryFn: ({ signal }) => fetchDiscoveryCapabilities(projectId, signal),
    enabled: enabled && projectId !== '',
    staleTime: 15_000,
    refetchInterval: ({ state }) => (interval && !isFinalFailure(state.error) ? interval : false),
  });
}
