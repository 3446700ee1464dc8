import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import type { WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import { desktopWorkerClient } from '../../../core/data/computer/worker-client.ts';
import { sanitizeWorkerState } from '../../../core/data/computer/worker-task.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { workerQueryKeys } from '../device-query-keys.ts';

/** The state of this computer's job worker, read every second, and the ways to start and stop it. */
export function useWorkerState(enabled: boolean) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const queryKey = workerQueryKeys.root(scope);
  const onSuccess = (state: WorkerState) => client.setQueryData(queryKey, sanitizeWorkerState(state, scope));
  const onSettled = () => client.invalidateQueries({ queryKey });

  const state = useQuery({
    queryKey,
    queryFn: async () => sanitizeWorkerState(await desktopWorkerClient.getState(), scope),
    enabled,
    retry: false,
    staleTime: 0,
    refetchInterval: 1000,
  });
  return {
    state,
    start: useMutation({ mutationFn: desktopWorkerClient.start, onSuccess, onSettled }),
    stop: useMutation({ mutationFn: desktopWorkerClient.stop, onSuccess, onSettled }),
    prepareStart: desktopWorkerClient.prepareStart,
  };
}
