import { z } from 'zod';
import { HelperInventory } from '../../../shared/contracts/devices/android-helpers.ts';
import { boundedText, printableText, Sha256Hex } from '../../../shared/contracts/primitives.ts';

/** The global settings that the automation engine may change on a device. */
export const HELPER_GLOBAL_SETTINGS = [
  'hidden_api_policy_pre_p_apps',
  'hidden_api_policy_p_apps',
  'hidden_api_policy',
  'animator_duration_scale',
  'transition_animation_scale',
  'window_animation_scale',
] as const;

/** The helper app whose permissions the automation engine changes. */
export const settingsHelper = 'io.appium.settings';

export const HELPER_NOTIFICATION_LISTENER = `${settingsHelper}/.NLService`;

/** The permissions that the settings helper may be given, without `android.permission.`. */
export const HELPER_RUNTIME_PERMISSIONS = [
  'READ_EXTERNAL_STORAGE',
  'READ_MEDIA_IMAGES',
  'READ_PHONE_STATE',
  'ACCESS_FINE_LOCATION',
  'ACCESS_COARSE_LOCATION',
  'ACCESS_BACKGROUND_LOCATION',
  'BLUETOOTH_CONNECT',
  'BLUETOOTH_SCAN',
  'READ_SMS',
  'RECORD_AUDIO',
] as const;

/** The operations that the settings helper may be allowed, by their field in a snapshot. */
export const HELPER_APP_OPS = {
  mockLocation: 'android:mock_location',
  projectMedia: 'PROJECT_MEDIA',
} as const;

export const AppOpMode = z.enum(['allow', 'ignore', 'deny', 'default', 'foreground']);
export type AppOpMode = z.infer<typeof AppOpMode>;

const AndroidUser = z.string().regex(/^\d{1,5}$/);
const SettingValue = z
  .string()
  .max(30)
  .regex(/^-?\d+(?:\.\d+)?$/)
  .nullable();

/** Everything on a device that the automation engine's helper apps can touch. */
export const HelperSnapshot = z.strictObject({
  inventory: HelperInventory,
  /** Names the build of the device's system. */
  fingerprint: boundedText(512).regex(printableText),
  /** Changes with a factory reset, even though the serial stays the same. */
  deviceIdentity: Sha256Hex,
  user: AndroidUser,
  users: z.array(AndroidUser).min(1).max(20),
  settings: z.record(z.enum(HELPER_GLOBAL_SETTINGS), SettingValue),
  notificationListener: z.boolean(),
  mockLocation: AppOpMode,
  projectMedia: AppOpMode,
  /** Null where the device does not say for certain. */
  runtimePermissions: z.record(z.enum(HELPER_RUNTIME_PERMISSIONS), z.boolean().nullable()),
});
export type HelperSnapshot = z.infer<typeof HelperSnapshot>;

/** Whether the first user is the only one. Helpers are installed for all users, so other devices cannot be put back. */
export function isSingleUser({ user, users }: HelperSnapshot): boolean {
  return user === '0' && users.length === 1 && users[0] === '0';
}

/** Whether both were taken of the same device with the same system and the same data. */
export function isSameDevice(first: HelperSnapshot, second: HelperSnapshot): boolean {
  return (
    first.inventory.deviceId === second.inventory.deviceId &&
    first.fingerprint === second.fingerprint &&
    first.deviceIdentity === second.deviceIdentity
  );
}

export type HelperPackage = HelperInventory['helpers'][number]['packageName'];

export function findHelper({ inventory }: HelperSnapshot, packageName: HelperPackage) {
  return inventory.helpers.find((helper) => helper.packageName === packageName);
}
