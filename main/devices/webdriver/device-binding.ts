import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { isRecord } from './is-record.ts';

/** The one device that a client drives. */
export type DeviceBinding = { deviceId: string; platform: MobilePlatform };

// Without a device named, the automation server would take any that it finds.
const deviceIdForm = /^(?!auto$)[^\s\p{Cc}]{1,200}$/iu;

export function assertDeviceBinding({ deviceId, platform }: DeviceBinding): void {
  const isKnownPlatform = platform === 'android' || platform === 'ios';
  if (!isKnownPlatform || !deviceIdForm.test(deviceId)) throw new Error('EXPLICIT_DEVICE_ID_REQUIRED');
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
