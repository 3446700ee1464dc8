import { useMutation, useMutationState } from '@tanstack/react-query';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import { AutomationConsentCancelledError } from '../../../core/data/computer/ask-automation-consent.ts';
import { prepareDeviceWork } from '../engine/prepare-device-work.ts';
import { useEngineInstallation } from '../engine/use-engine-installation.tsx';
import type { useWorkerState } from './use-worker-state.ts';

/**
 * Starts the worker for a device, after installing the engine and connecting the project where needed. The start goes
 * on while its screen is left, and shows there again.
 */
export function useWorkerStart(projectId: string, { start }: ReturnType<typeof useWorkerState>) {
  const { installEngine, installationDialog } = useEngineInstallation('run');
  const mutationKey = ['worker-start', projectId];
  const { mutate } = useMutation({
    mutationKey,
    mutationFn: async (device: DeviceInfo) => {
      const readiness = await prepareDeviceWork(projectId, device, { installEngine });
      if (readiness === 'declined') return;
      if (readiness !== 'ready') throw new Error(readiness);
      const { deviceId, platform } = device;
      await start.mutateAsync({ deviceId, platform }).catch((error) => {
        if (!(error instanceof AutomationConsentCancelledError)) throw error;
      });
    },
    retry: false,
  });
  const latest = useMutationState({ filters: { mutationKey }, select: ({ state }) => state }).at(-1);
  const isPending = latest?.status === 'pending';
  return {
    begin: (device: DeviceInfo) => {
      if (!isPending) mutate(device);
    },
    failure: latest?.error,
    startingDeviceId: isPending ? (latest.variables as DeviceInfo).deviceId : undefined,
    installationDialog,
  };
}
