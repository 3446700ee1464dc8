import { useEffect, useEffectEvent, useRef } from 'react';
import { useDevices } from '../../../core/data/computer/use-devices.ts';
import { ActiveWorker } from './active-worker.tsx';
import { isWorkerActive } from './is-worker-active.ts';
import { useWorkerState } from './use-worker-state.ts';

/**
 * For places where a device was refused: says that the worker keeps the devices, and lets the user stop it. `onStopped`
 * is called once the devices are free again.
 */
export function ActiveWorkerNotice({ onStopped }: { onStopped?: () => void }) {
  const { devices } = useDevices();
  const { state, stop } = useWorkerState(true);
  const isActive = isWorkerActive(state.data);
  const wasActive = useRef(false);
  const tellStopped = useEffectEvent(() => onStopped?.());
  useEffect(() => {
    if (wasActive.current && !isActive) tellStopped();
    wasActive.current = isActive;
  }, [isActive]);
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
