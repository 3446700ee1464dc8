import { z } from 'zod';
import { MobilePlatform } from '../primitives.ts';
import { IosSessionFailureCode } from './ios-session-failure.ts';

export const DeviceStatus = z.enum(['UNAUTHORIZED', 'DISCONNECTED', 'OFFLINE', 'READY', 'BUSY']);
export type DeviceStatus = z.infer<typeof DeviceStatus>;

/** One device as the device tools report it. */
export const DeviceInfo = z.object({
  /** Why no automation session can start on this iOS device. */
  iosSessionFailureCode: IosSessionFailureCode.optional(),
  deviceId: z.string().min(1),
  platform: MobilePlatform,
  platformVersion: z.string().optional(),
  model: z.string().optional(),
  status: DeviceStatus,
  isRealDevice: z.boolean().default(true),
});
export type DeviceInfo = z.infer<typeof DeviceInfo>;
