import { useEffect, useEffectEvent, useState } from 'react';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import { announceDeviceInventoryChange } from '../../../core/data/computer/device-inventory-event.ts';
import type { useVirtualDevices } from '../virtual/use-virtual-devices.ts';

/** Answers the value to choose for a virtual device that has just started; null when it can't be used. */
export type OnPrepared = (device: DeviceInfo) => string | null | Promise<string | null>;

type Options = {
  boot: ReturnType<typeof useVirtualDevices>['start'];
  onPrepared?: OnPrepared;
  onChange: (value: string | null) => void;
};

/** Boots a chosen virtual device and then reports the device that runs. Meanwhile nothing is chosen. */
export function useStartOnSelect({ boot, onPrepared, onChange }: Options) {
  const { data: device, mutate, reset, isPending, isError } = boot;
  /** The last started device, and whether it could be chosen. */
  const [judged, setJudged] = useState<{ device: DeviceInfo; isUsable: boolean }>();

  // The caller's handlers may have changed by the time the device runs: effect events call the latest ones.
  const prepare = useEffectEvent(async (started: DeviceInfo) => {
    announceDeviceInventoryChange();
    return onPrepared ? onPrepared(started) : started.deviceId;
  });
  const choose = useEffectEvent((started: DeviceInfo, value: string | null) => {
    if (value) onChange(value);
    setJudged({ device: started, isUsable: value !== null });
  });
  useEffect(() => {
    if (!device) return;
    let isAwaited = true;
    const finish = (value: string | null) => isAwaited && choose(device, value);
    prepare(device).then(finish, () => finish(null));
    return () => {
      isAwaited = false;
    };
  }, [device]);

  const outcome = judged?.device === device ? judged : undefined;
  return {
    isStarting: isPending || (device !== undefined && !outcome),
    hasFailed: isError || outcome?.isUsable === false,
    forgetFailure: reset,
    start: (id: string) => {
      onChange(null);
      mutate(id);
    },
  };
}
