import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import type { Language } from '../../../../shared/contracts/primitives.ts';
import {
  cleanupAndroidHelpers,
  fetchAndroidHelpers,
} from '../../../core/data/computer/android-helpers-bridge.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { deviceQueryKeys } from '../device-query-keys.ts';

/** Which of the automation's helper apps a device has. */
export function useAndroidHelpers(deviceId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return useQuery({
    queryKey: deviceQueryKeys.helpers(scope, deviceId),
    queryFn: () => fetchAndroidHelpers(deviceId),
    enabled: enabled && scope.userId !== '' && deviceId !== '',
    retry: false,
    staleTime: 0,
    gcTime: 0,
  });
}

/** Undoes what automation changed on a device. The main process first asks the user, in the given language. */
export function useAndroidHelperCleanup(deviceId: string) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  return useMutation({
    mutationKey: deviceQueryKeys.helperCleanup(scope, deviceId),
    mutationFn: (locale: Language) => cleanupAndroidHelpers({ scope, deviceId, locale }),
    gcTime: 0,
    onSuccess: () =>
      Promise.all([
        client.invalidateQueries({ queryKey: deviceQueryKeys.helpers(scope, deviceId) }),
        client.invalidateQueries({ queryKey: deviceQueryKeys.sessions(scope) }),
      ]),
  });
}
