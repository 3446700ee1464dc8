import { z } from 'zod';
import { boundedText, MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { DeviceBinding } from '../webdriver/device-binding.ts';

const Udid = boundedText(200).optional();
const Capabilities = z.object({
  platformName: z.string().toLowerCase().pipe(MobilePlatform),
  udid: Udid,
  'appium:udid': Udid,
});

/** The device that a session's capabilities name; undefined if they name two different ones. */
export function sessionDeviceFromCapabilities(capabilities: unknown): DeviceBinding | undefined {
  const { data } = Capabilities.safeParse(capabilities);
  if (!data) return undefined;
  const { platformName: platform, udid, 'appium:udid': deviceId = udid } = data;
  return deviceId && (udid ?? deviceId) === deviceId ? { deviceId, platform } : undefined;
}

/** Equal exactly for records of the same device. */
export function deviceKeyOf({ platform, deviceId }: DeviceBinding): string {
  return JSON.stringify([platform, deviceId]);
}
