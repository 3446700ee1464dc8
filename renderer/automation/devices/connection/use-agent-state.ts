/*
 * Reads the agent's state from the bridge every 30 seconds while enabled, and wraps the three
 * calls that change it. All of them share one query key, bound to the current scope.
 */
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { agentBridge } from '../../../core/data/computer/agent-bridge.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { agentQueryKeys } from '../device-query-keys.ts';

/** Whether this computer is registered at the service as an automation agent, and the ways to change that. */
export function useAgentState(enabled: boolean) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const queryKey = agentQueryKeys.root(scope);
  // Runs after a failure too, as the state may have changed anyway. Returning the promise keeps a
  // mutation pending until the refetch is done.
  const onSettled = () => client.invalidateQueries({ queryKey });

  const state = useQuery({
    queryKey,
    queryFn: agentBridge.getState,
    enabled,
    retry: false,
    staleTime: 0,
    refetchInterval: 30_000,
  });
  return {
    state,
    register: useMutation({ mutationFn: agentBridge.register, onSettled }),
    rotate: useMutation({ mutationFn: agentBridge.rotate, onSettled }),
    disconnect: useMutation({ mutationFn: agentBridge.disconnect, onSettled }),
  };
}
