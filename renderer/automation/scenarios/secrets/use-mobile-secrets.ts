import { useQuery, useQueryClient } from '@tanstack/react-query';
import type { MobileSecretScope } from '../../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import { mobileSecretsBridge } from '../../../core/data/computer/mobile-secrets-bridge.ts';

/** The names of a project's secrets on this computer. */
export function useMobileSecrets({ serverUrl, userId, projectId }: MobileSecretScope, enabled: boolean) {
  const client = useQueryClient();
  const queryKey = ['desktop-mobile-secrets', serverUrl, userId, projectId];
  const names = useQuery({
    queryKey,
    queryFn: () => mobileSecretsBridge.list({ serverUrl, userId, projectId }),
    enabled: enabled && projectId !== '',
    retry: false,
    staleTime: 0,
  });
  return { names, refresh: () => client.invalidateQueries({ queryKey }) };
}
