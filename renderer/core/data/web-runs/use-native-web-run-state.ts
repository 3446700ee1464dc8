import { useQuery } from '@tanstack/react-query';
import { WebRunState } from '../../../../shared/contracts/web-runs/web-run-state.ts';
import { nativeWebRunPort } from './native-web-run-port.ts';
import { nativeWebRunKeys } from './web-run-keys.ts';

/** What this computer's own web test is doing, also while the service can't be reached. */
export function useNativeWebRunState(projectId: string, enabled: boolean, visible: boolean) {
  return useQuery({
    queryKey: nativeWebRunKeys.state(projectId),
    queryFn: async () => WebRunState.parse(await nativeWebRunPort.state()),
    enabled,
    networkMode: 'always',
    retry: false,
    staleTime: 0,
    gcTime: 0,
    refetchInterval: visible ? 2000 : 10_000,
    refetchIntervalInBackground: true,
  });
}
