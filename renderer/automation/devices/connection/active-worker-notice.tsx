import { useEffect, useEffectEvent, useRef } from 'react';
import { useDevices } from '../../../core/data/computer/use-devices.ts';
import { useDeviceNames } from '../virtual/use-device-names.ts';
import { ActiveWorker } from './active-worker.tsx';
import { isWorkerActive } from './is-worker-active.ts';
import { useWorkerState } from './use-worker-state.ts';

/**
 * For places where a device was refused: says that the worker keeps the devices, and lets the user stop it. `onStopped`
 * is called once the devices are free again.
 */
export function ActiveWorkerNotice({ onStopped }: { onStopped?: () => void }) {
  const { devices } = useDevices();
  const nameOf = useDeviceNames(true);
  const { state, stop } = useWorkerState(true);
  const isActive = isWorkerActive(state.data);
  const wasActive = useRef(false);
  const tellStopped = useEffectEvent(() => onStopped?.());
  useEffect(() => {
    if (wasActive.current && !isActive) tellStopped();
    wasActive.current = isActive;
  }, [isActive]);
  if (!state.data) return null;
  const { deviceId, status } = state.data;
  // A stop cancels the running test. Whoever was told that none runs doesn't mean one that has just begun.
  const stopUnlessBegun = async () => {
    const { data: now } = await state.refetch();
    if (status === 'running' || now?.status !== 'running') stop.mutate();
  };
  return (
    <ActiveWorker
      worker={state.data}
      deviceName={nameOf(devices.find((known) => known.deviceId === deviceId))}
      isStopping={stop.isPending}
      onStop={() => void stopUnlessBegun()}
    />
  );
}
