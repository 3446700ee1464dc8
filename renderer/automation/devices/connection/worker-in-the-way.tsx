import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import { useWorkerState } from './use-worker-state.ts';
import { WorkerStanding } from './worker-standing.tsx';

type Props = { devices: readonly Pick<DeviceInfo, 'deviceId' | 'model'>[] };

/** Nothing else gets a device while this computer takes runs for it, which ends only when its user says so. */
export function WorkerInTheWay({ devices }: Props) {
  const { state, stop } = useWorkerState(true);
  if (!state.data) return null;
  const { deviceId } = state.data;
  return (
    <WorkerStanding
      worker={state.data}
      deviceName={devices.find((known) => known.deviceId === deviceId)?.model ?? undefined}
      isStopping={stop.isPending}
      onStop={() => stop.mutate()}
    />
  );
}
