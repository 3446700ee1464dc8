import { z } from 'zod';
import { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { isRecord } from './is-record.ts';

/** The one device that a client drives. */
export type DeviceBinding = { deviceId: string; platform: MobilePlatform };

/** Names one device: without that, the automation server would take any that it finds. */
export const DeviceId = z.string().regex(/^(?!auto$)[^\s\p{Cc}]{1,200}$/iu);

export function assertDeviceBinding({ deviceId, platform }: DeviceBinding): void {
  const isExplicit = MobilePlatform.safeParse(platform).success && DeviceId.safeParse(deviceId).success;
  if (!isExplicit) throw new Error('EXPLICIT_DEVICE_ID_REQUIRED');
}

/** Refuses a session that the server began on another device than it was asked to. */
export function assertSessionDevice(capabilities: unknown, { deviceId, platform }: DeviceBinding): void {
  if (capabilities === undefined) return;
  if (!isRecord(capabilities)) throw new Error('INVALID_APPIUM_CAPABILITIES');
  const { platformName = platform, udid = deviceId, 'appium:udid': prefixedUdid = deviceId } = capabilities;
  if (udid !== deviceId || prefixedUdid !== deviceId) throw new Error('APPIUM_DEVICE_MISMATCH');
  if (typeof platformName !== 'string' || platformName.toLowerCase() !== platform) {
    throw new Error('APPIUM_PLATFORM_MISMATCH');
  }
}
