import { useQuery, useQueryClient } from '@tanstack/react-query';
import { agentBridge } from '../../../core/data/computer/agent-bridge.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { agentQueryKeys } from '../device-query-keys.ts';

const keepAliveMs = 30_000;

/** Keeps this computer connected to the project as an automation agent while a component uses this. */
export function useProjectAgentConnection(projectId: string, enabled: boolean) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const agentKey = agentQueryKeys.root(scope);
  return useQuery({
    queryKey: [...agentKey, 'project-connection', projectId],
    queryFn: async () => {
      const state = await agentBridge.ensureProject(projectId);
      client.setQueryData(agentKey, state);
      return state;
    },
    enabled: enabled && projectId !== '',
    retry: false,
    staleTime: keepAliveMs,
    refetchInterval: keepAliveMs,
  });
}
