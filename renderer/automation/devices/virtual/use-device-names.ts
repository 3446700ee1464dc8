import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import { useVirtualDevices } from './use-virtual-devices.ts';
import { virtualDeviceName } from './virtual-device-name.ts';

/** Tells the name of a connected device: an emulator's own, or a phone's model. */
export function useDeviceNames(enabled: boolean): (device: DeviceInfo | undefined) => string | undefined {
  const { data } = useVirtualDevices(enabled).inventory;
  return (device) => device && (virtualDeviceName(data?.devices ?? [], device.deviceId) ?? device.model);
}
