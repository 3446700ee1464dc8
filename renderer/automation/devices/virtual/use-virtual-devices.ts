import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { virtualDeviceBridge } from '../../../core/data/computer/virtual-device-bridge.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { deviceQueryKeys } from '../device-query-keys.ts';

/**
 * This computer's emulators and simulators, and the installation of a new one. Only one installation runs at a time.
 */
export function useVirtualDevices(enabled: boolean) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const inventoryKey = deviceQueryKeys.virtualDevices(scope);
  const installationKey = deviceQueryKeys.virtualInstall(scope);

  const refreshAll = async () => {
    await client.invalidateQueries({ queryKey: installationKey });
    await client.invalidateQueries({ queryKey: inventoryKey });
  };

  const inventory = useQuery({
    queryKey: inventoryKey,
    queryFn: virtualDeviceBridge.list,
    enabled,
    retry: false,
    refetchInterval: 5000,
  });
  const start = useMutation({
    mutationFn: (id: string) => virtualDeviceBridge.start({ id, ...scope }),
    onSettled: () => client.invalidateQueries({ queryKey: inventoryKey }),
  });
  const installation = useQuery({
    queryKey: installationKey,
    queryFn: () => virtualDeviceBridge.setup({ action: 'status' }),
    enabled,
    retry: false,
    refetchInterval: 1000,
  });
  const setup = useMutation({
    mutationFn: virtualDeviceBridge.setup,
    onSuccess: (state) => client.setQueryData(installationKey, state),
    // Not awaited, so that a licence can be answered while the devices are still being listed.
    onSettled: () => void refreshAll(),
  });
  return { inventory, start, installation, setup };
}
