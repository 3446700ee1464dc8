import { z } from 'zod';
import { boundedText, MobilePlatform } from '../primitives.ts';
import { DeviceInfo } from './device-info.ts';

/** An emulator or simulator of this computer. */
export const VirtualDevice = z.strictObject({
  /** `android:` and the emulator's name, or `ios:` and the simulator's UDID. */
  id: boundedText(200),
  name: boundedText(200),
  platform: MobilePlatform,
  /** The running device; null while it is off. */
  deviceId: boundedText(200).nullable(),
});
export type VirtualDevice = z.infer<typeof VirtualDevice>;

export const VirtualDeviceList = z.strictObject({
  devices: z.array(VirtualDevice).max(100),
  /** Platforms whose devices could not be listed. */
  unavailable: z.array(MobilePlatform).max(2),
});
export type VirtualDeviceList = z.infer<typeof VirtualDeviceList>;

export const VirtualDeviceStartRequest = z.strictObject({
  id: boundedText(200),
  serverUrl: z.url(),
  userId: boundedText(200),
});
export type VirtualDeviceStartRequest = z.infer<typeof VirtualDeviceStartRequest>;

export const VirtualDeviceStartErrorCode = z.enum([
  'SDK_UNAVAILABLE',
  'DEVICE_NOT_FOUND',
  'BOOT_TIMEOUT',
  'BOOT_FAILED',
  'BUSY',
  'SESSION_CHANGED',
]);
export type VirtualDeviceStartErrorCode = z.infer<typeof VirtualDeviceStartErrorCode>;

export const VirtualDeviceStartReply = z.discriminatedUnion('success', [
  z.strictObject({ success: z.literal(true), device: DeviceInfo }),
  z.strictObject({ success: z.literal(false), code: VirtualDeviceStartErrorCode }),
]);
export type VirtualDeviceStartReply = z.infer<typeof VirtualDeviceStartReply>;

/** Opens an app's page in the store on a device. */
export const AppStoreRequest = z.strictObject({ deviceId: boundedText(256), app: z.string().max(256) });
export type AppStoreRequest = z.infer<typeof AppStoreRequest>;
