import { useMutation, useQueryClient } from '@tanstack/react-query';
import { WebRunState } from '../../../../shared/contracts/web-runs/web-run-state.ts';
import { cancelReads, invalidate } from '../../../core/data/cached-views.ts';
import { nativeWebRunPort } from '../../../core/data/web-runs/native-web-run-port.ts';
import { nativeWebRunKeys, webRunKeys } from '../../../core/data/web-runs/web-run-keys.ts';

/** While a mutation of this key is pending, no run may start. */
export const WEB_RUN_RECOVERY_MUTATION_KEY = ['native-web-run-recovery'];

/** Has the main process clean up after earlier runs and deliver what they reported. */
export function useWebRunRecovery(projectId: string, enabled: boolean) {
  const client = useQueryClient();
  return useMutation({
    mutationKey: WEB_RUN_RECOVERY_MUTATION_KEY,
    mutationFn: async () => {
      if (!enabled) throw new Error('RECOVERY_UNAVAILABLE');
      await cancelReads(client, nativeWebRunKeys.all);
      return WebRunState.parse(await nativeWebRunPort.recover());
    },
    gcTime: 0,
    onSuccess: (state) => void client.setQueryData(nativeWebRunKeys.state(projectId), state),
    onSettled: () => invalidate(client, nativeWebRunKeys.all, webRunKeys.project(projectId)),
  });
}
