import { useMutation } from '@tanstack/react-query';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import { useAbortOnUnmount } from '../../../core/data/ai-cases/use-abort-on-unmount.ts';
import { AutomationConsentCancelledError } from '../../../core/data/computer/ask-automation-consent.ts';
import { prepareDeviceWork } from '../engine/prepare-device-work.ts';
import { useEngineInstallation } from '../engine/use-engine-installation.tsx';
import type { useWorkerState } from './use-worker-state.ts';

/** Starts the worker for a device, after installing the engine and connecting the project where needed. */
export function useWorkerStart(projectId: string, { start }: ReturnType<typeof useWorkerState>) {
  const withSignal = useAbortOnUnmount();
  const { installEngine, installationDialog } = useEngineInstallation('run');
  const starting = useMutation({
    mutationFn: (device: DeviceInfo) =>
      withSignal(async (signal) => {
        const readiness = await prepareDeviceWork(projectId, device, { installEngine, signal });
        if (readiness === 'declined') return;
        if (readiness !== 'ready') throw new Error(readiness);
        const { deviceId, platform } = device;
        await start.mutateAsync({ deviceId, platform }).catch((error) => {
          if (!(error instanceof AutomationConsentCancelledError)) throw error;
        });
      }),
    retry: false,
  });
  return {
    begin: (device: DeviceInfo) => {
      if (!starting.isPending) starting.mutate(device);
    },
    failure: starting.error,
    startingDeviceId: starting.isPending ? starting.variables.deviceId : undefined,
    installationDialog,
  };
}
