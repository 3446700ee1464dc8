import { useQuery } from '@tanstack/react-query';
import { deviceSessionBridge } from '../../../core/data/computer/device-session-bridge.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { deviceQueryKeys } from '../device-query-keys.ts';

/** On which devices the automation engine holds a session. Old answers are worth nothing, so none is kept. */
export function useDeviceSessionStates(enabled: boolean) {
  const scope = useDesktopScope();
  return useQuery({
    queryKey: deviceQueryKeys.sessions(scope),
    queryFn: ({ signal }) => deviceSessionBridge.states(signal),
    enabled: enabled && scope.userId !== '',
    retry: false,
    refetchInterval: 5000,
    gcTime: 0,
  });
}
