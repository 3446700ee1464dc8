import { z } from 'zod';
import { MobilePlatform, Uuid } from '../primitives.ts';

/** Steers the installation of an emulator or simulator with everything that it needs. */
export const VirtualDeviceSetupRequest = z.discriminatedUnion('action', [
  z.strictObject({ action: z.literal('start'), platform: MobilePlatform }),
  z.strictObject({ action: z.literal('status') }),
  z.strictObject({ action: z.literal('cancel') }),
  z.strictObject({ action: z.literal('license'), licenseId: Uuid, accepted: z.boolean() }),
]);
export type VirtualDeviceSetupRequest = z.infer<typeof VirtualDeviceSetupRequest>;

export const VirtualDeviceSetupState = z.strictObject({
  phase: z.enum([
    'IDLE',
    'PREPARING',
    'LICENSE',
    'AUTHORIZING',
    'DOWNLOADING',
    'CREATING',
    'DONE',
    'FAILED',
    'CANCELLED',
  ]),
  platform: MobilePlatform.nullable(),
  /** Percent. */
  progress: z.number().min(0).max(100).nullable(),
  /** The licence text that waits for the user's answer. */
  license: z.string().max(524_288).nullable(),
  licenseId: Uuid.nullable(),
  error: z
    .enum([
      'JAVA_REQUIRED',
      'XCODE_REQUIRED',
      'UNSUPPORTED_HOST',
      'LICENSE_DECLINED',
      'TOOLS_UNAVAILABLE',
      'INSTALL_FAILED',
    ])
    .nullable(),
});
export type VirtualDeviceSetupState = z.infer<typeof VirtualDeviceSetupState>;
