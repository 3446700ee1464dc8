type Device = { platform: string; isRealDevice: boolean; deviceKey: string };

/** Whether mobile runs may drive the device: a real Android device or an emulator. */
export function isAndroidExecutionDevice({ platform, isRealDevice, deviceKey }: Device): boolean {
  return platform.toLowerCase() === 'android' && (isRealDevice || /^emulator-\d{4,5}$/.test(deviceKey));
}

export const realIosKey = /^(?:[0-9a-f]{40}|[0-9a-f]{8}-[0-9a-f]{16})$/i;
export const simulatorKey = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i;

/** Whether app discovery may drive the device. */
export function isDiscoveryDevice(device: Device): boolean {
  if (isAndroidExecutionDevice(device)) return true;
  if (device.platform.toLowerCase() !== 'ios') return false;
  return (device.isRealDevice ? realIosKey : simulatorKey).test(device.deviceKey);
}
