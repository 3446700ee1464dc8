import type { VirtualDevice } from '../../../../shared/contracts/devices/virtual-devices.ts';

/** What the user calls the virtual device that runs with this id, if it is one: all emulators are of the same model. */
export const virtualDeviceName = (virtualDevices: readonly VirtualDevice[], runningId: string) =>
  virtualDevices.find(({ deviceId }) => deviceId === runningId)?.name;
