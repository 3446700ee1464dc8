import { z } from 'zod';
import { boundedText, MobilePlatform } from '../primitives.ts';

/** Whether the automation engine holds a session on a device. */
export const DeviceSessionState = z.strictObject({
  deviceId: boundedText(200),
  platform: MobilePlatform,
  state: z.enum(['CONNECTED', 'DISCONNECTED', 'UNKNOWN']),
});
export type DeviceSessionState = z.infer<typeof DeviceSessionState>;

export const DeviceSessionStates = z.array(DeviceSessionState).max(100);
