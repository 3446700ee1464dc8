import { useEffect, useEffectEvent, useState } from 'react';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import { announceDeviceInventoryChange } from '../../../core/native-ports/devices/device-inventory-event.ts';
import type { useVirtualDevices } from '../virtual/use-virtual-devices.ts';

type Options = {
  boot: ReturnType<typeof useVirtualDevices>['start'];
  onPrepared?: (device: DeviceInfo) => string | null;
  onChange: (value: string | null) => void;
};

/** Boots a chosen virtual device and then reports the device that runs. Meanwhile nothing is chosen. */
export function useStartOnSelect({ boot, onPrepared, onChange }: Options) {
  const { data: device, mutate, reset, isPending, isError } = boot;
  const [isUnusable, setIsUnusable] = useState(false);

  // As an effect, this ends with the field and goes by what its caller wants by then.
  const choose = useEffectEvent((started: DeviceInfo) => {
    announceDeviceInventoryChange();
    const value = onPrepared ? onPrepared(started) : started.deviceId;
    if (value) onChange(value);
    else setIsUnusable(true);
  });
  useEffect(() => {
    if (device) choose(device);
  }, [device]);

  return {
    isStarting: isPending,
    hasFailed: isError || isUnusable,
    forgetFailure: () => {
      reset();
      setIsUnusable(false);
    },
    start: (id: string) => {
      onChange(null);
      mutate(id);
    },
  };
}
