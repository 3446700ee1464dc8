import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import type { IosSigning } from '../../../../shared/contracts/devices/ios-signing.ts';
import { iosSigningBridge } from '../../../core/data/computer/ios-signing-bridge.ts';
import { showApiErrorModal } from '../../../core/errors/show-api-error-modal.tsx';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { deviceQueryKeys } from '../device-query-keys.ts';

/** The stored settings for signing the test app on iPhones, and the ways to change them. */
export function useIosSigning(enabled: boolean) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const queryKey = deviceQueryKeys.iosSigning(scope);
  const outcome = {
    onSuccess: (settings: IosSigning | null) => {
      client.setQueryData(queryKey, settings);
      return client.invalidateQueries({ queryKey });
    },
    onError: showApiErrorModal,
  };

  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) => iosSigningBridge.get(scope, signal),
    enabled,
    retry: false,
    gcTime: 0,
    refetchOnWindowFocus: false,
  });
  const save = useMutation({
    mutationFn: (settings: IosSigning) => iosSigningBridge.save(scope, settings),
    ...outcome,
  });
  const remove = useMutation({ mutationFn: () => iosSigningBridge.remove(scope), ...outcome });
  return { query, save, remove };
}
