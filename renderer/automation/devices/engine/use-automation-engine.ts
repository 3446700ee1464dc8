import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { automationEngineBridge } from '../../../core/data/computer/automation-engine-bridge.ts';
import { deviceQueryKeys } from '../device-query-keys.ts';

/** How ready the automation engine is, and the way to install and start it. */
export function useAutomationEngine(enabled: boolean, platform?: MobilePlatform) {
  const client = useQueryClient();
  const status = useQuery({
    queryKey: [...deviceQueryKeys.engine, platform ?? null],
    queryFn: () => automationEngineBridge.status(platform),
    enabled,
    retry: false,
    refetchInterval: 10_000,
  });
  const prepare = useMutation({
    mutationFn: automationEngineBridge.prepare,
    // One engine serves both platforms, so what is known of the other one is out of date too.
    onSettled: () => void client.invalidateQueries({ queryKey: deviceQueryKeys.engine }),
  });
  return { status, prepare };
}
