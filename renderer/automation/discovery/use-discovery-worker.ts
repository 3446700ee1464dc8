import { useMutation, useQueryClient } from '@tanstack/react-query';
import { invalidate } from '../../core/data/cached-views.ts';
import { discoveryClient } from '../../core/data/discovery/discovery-client.ts';
import { discoveryKeys, discoveryUiKey } from '../../core/data/discovery/discovery-keys.ts';
import { useDiscoveryState } from '../../core/data/discovery/use-discovery-state.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { agentQueryKeys } from '../devices/device-query-keys.ts';

/** The exploration of a project on this computer, and the commands to it. */
export function useDiscoveryWorker(projectId: string) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const stateKey = discoveryKeys.state(scope, projectId);
  const onSuccess = () => invalidate(client, stateKey);
  return {
    state: useDiscoveryState(projectId),
    start: useMutation({ mutationFn: discoveryClient.start, onSuccess }),
    // An answer may hold a password, which must not stay in the cache.
    answer: useMutation({ mutationFn: discoveryClient.answer, onSuccess, gcTime: 0 }),
    cancel: useMutation({
      mutationFn: discoveryClient.cancel,
      // The run may have stopped even if the request failed.
      onSettled: () =>
        invalidate(client, stateKey, discoveryUiKey(scope, projectId), agentQueryKeys.root(scope)),
    }),
  };
}

export type DiscoveryWorker = ReturnType<typeof useDiscoveryWorker>;
