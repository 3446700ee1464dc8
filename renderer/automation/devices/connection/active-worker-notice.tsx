import { useDevices } from '../../../core/data/computer/use-devices.ts';
import { ActiveWorker } from './active-worker.tsx';
import { useWorkerState } from './use-worker-state.ts';

/** For places where a device was refused: says that the worker keeps the devices, and lets the user stop it. */
export function ActiveWorkerNotice() {
  const { devices } = useDevices();
  const { state, stop } = useWorkerState(true);
  if (!state.data) return null;
  const { deviceId } = state.data;
  return (
    <ActiveWorker
      worker={state.data}
      deviceName={devices.find((known) => known.deviceId === deviceId)?.model ?? undefined}
      isStopping={stop.isPending}
      onStop={() => stop.mutate()}
    />
  );
}
