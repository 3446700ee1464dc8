import { z } from 'zod';
import { boundedText, Language, printableText } from '../primitives.ts';
import { isDistinct, rule } from '../record-rule.ts';
import { IosSigningScope } from './ios-signing.ts';

/** The apps that the automation engine installs on Android devices, in the order in which they are listed. */
export const ANDROID_HELPER_PACKAGES = [
  'io.appium.settings',
  'io.appium.uiautomator2.server',
  'io.appium.uiautomator2.server.test',
] as const;

/** A device id that can stand in a command line. */
export const HelperDeviceId = boundedText(200).regex(printableText).regex(/^\S*$/);

const Helper = z
  .strictObject({
    packageName: z.enum(ANDROID_HELPER_PACKAGES),
    installed: z.boolean(),
    versionName: boundedText(128).regex(printableText).nullable(),
    versionCode: z
      .string()
      .regex(/^\d{1,20}$/)
      .nullable(),
  })
  .check(
    rule(
      ({ installed, versionName, versionCode }) =>
        installed || (versionName === null && versionCode === null),
      'Absent helpers have no version',
    ),
  );

/** Which helper apps a device has. */
export const HelperInventory = z.strictObject({
  deviceId: HelperDeviceId,
  helpers: z
    .array(Helper)
    .length(ANDROID_HELPER_PACKAGES.length)
    .check(
      rule(
        (helpers) => isDistinct(helpers.map(({ packageName }) => packageName)),
        'Every fixed helper must appear once',
      ),
    ),
});
export type HelperInventory = z.infer<typeof HelperInventory>;

export const HelperInventoryRequest = z.strictObject({ deviceId: HelperDeviceId });
export type HelperInventoryRequest = z.infer<typeof HelperInventoryRequest>;

export const HelperInventoryReply = z.discriminatedUnion('ok', [
  z.strictObject({ ok: z.literal(true), data: HelperInventory }),
  z.strictObject({ ok: z.literal(false) }),
]);
export type HelperInventoryReply = z.infer<typeof HelperInventoryReply>;

/** Puts back what automation changed on a device, as far as that is safe. */
export const HelperCleanupRequest = z.strictObject({
  scope: IosSigningScope,
  deviceId: HelperDeviceId,
  locale: Language,
});
export type HelperCleanupRequest = z.infer<typeof HelperCleanupRequest>;

export const HelperCleanupItem = z.strictObject({
  item: z.string().regex(/^[A-Za-z0-9_.:]{1,150}$/),
  status: z.enum([
    'REMOVED',
    'RESTORED',
    'ALREADY_CLEAN',
    'PRESERVED_ORIGINAL',
    'PRESERVED_CHANGED',
    'MANUAL_CHECK_REQUIRED',
    'FAILED',
  ]),
});
export type HelperCleanupItem = z.infer<typeof HelperCleanupItem>;

export const HelperCleanupResult = z.discriminatedUnion('ok', [
  z.strictObject({
    ok: z.literal(true),
    deviceId: HelperDeviceId,
    /** Whether the device's state before the first session is known. */
    baseline: z.boolean(),
    results: z.array(HelperCleanupItem).max(40),
  }),
  z.strictObject({
    ok: z.literal(false),
    code: z.enum(['BUSY', 'SESSION_CHANGED', 'CANCELLED', 'STORAGE_UNAVAILABLE', 'FAILED']),
  }),
]);
export type HelperCleanupResult = z.infer<typeof HelperCleanupResult>;
