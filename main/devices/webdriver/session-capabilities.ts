import { AndroidActivity } from '../../../shared/contracts/devices/android-activity.ts';
import type { IosSigning } from '../../../shared/contracts/devices/ios-signing.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { isAppId } from '../tools/is-app-id.ts';
import { AppObstacleError } from './app-obstacle-error.ts';
import { longestRestMs } from './restless-screen.ts';
import { idleSessionSeconds } from './session-start-timeout.ts';

/** What a caller may ask of a session beyond its app and device. */
export type SessionOptions = Readonly<Record<string, unknown>>;

const switches = new Set([
  'appium:noReset',
  'appium:fullReset',
  'appium:forceAppLaunch',
  'appium:autoLaunch',
  'appium:shouldTerminateApp',
]);

export function assertAppId(appId: string): void {
  if (!isAppId(appId)) throw new Error('INVALID_APP_ID');
}

/** Nothing on a device that takes helper apps without a signature. */
export type SigningCapabilities = Readonly<Record<string, string | boolean>>;

export function signingCapabilities(signing: IosSigning | undefined): SigningCapabilities {
  if (!signing) return {};
  return {
    'appium:xcodeOrgId': signing.teamId,
    'appium:xcodeSigningId': 'Apple Development',
    'appium:updatedWDABundleId': signing.wdaBundleId,
    // Otherwise Xcode only signs with a profile that somebody has made before, for this very phone.
    'appium:allowProvisioningDeviceRegistration': true,
  };
}

/** Lets only known options through: others could load any app or run any command on the server's computer. */
export function checkSessionOptions(
  options: SessionOptions,
  platform: MobilePlatform,
  signing: SigningCapabilities,
): void {
  for (const [name, value] of Object.entries(options)) {
    if (name === 'appium:appActivity') {
      const isActivity = AndroidActivity.safeParse(value).success;
      if (platform !== 'android' || !isActivity) throw new Error('INVALID_ANDROID_ACTIVITY');
      continue;
    }
    const isAccepted = switches.has(name)
      ? typeof value === 'boolean'
      : Object.hasOwn(signing, name) && signing[name] === value;
    if (!isAccepted) throw new Error('UNSUPPORTED_SESSION_OPTION');
  }
  if (options['appium:noReset'] && options['appium:fullReset']) throw new Error('CONFLICTING_RESET_OPTIONS');
  // The driver would keep the data without a word, and the test would judge what was there before.
  const isIphone = Object.keys(signing).length > 0;
  if (isIphone && options['appium:noReset'] === false) throw new AppObstacleError('APP_DATA_NOT_CLEARABLE');
}

/** By this a session is known as one of this application, also after a new start; the server keeps it in its list. */
const ownerMark = { 'vostrel:owner': 'vostrel-desktop' };

export const isOwnSession = (capabilities: Record<string, unknown>) =>
  Object.entries(ownerMark).every(([name, value]) => capabilities[name] === value);

/** They ask above an app that wants a permission at once. The session begins all the same, and a step answers. */
const permissionDialogs = [
  'com.google.android.permissioncontroller',
  'com.android.permissioncontroller',
  'com.google.android.packageinstaller',
  'com.android.packageinstaller',
];

/** Which packages an Android phone shows once an app is open. */
export const packagesInFront = (appId: string): readonly string[] => [appId, ...permissionDialogs];

/** A driver that has cleared an app's data also stops it right after the last tap, when it may not have saved yet. */
const goesOn = {
  android: { 'appium:dontStopAppOnReset': true },
  ios: { 'appium:shouldTerminateApp': false },
} as const;

type SessionRequest = {
  platform: MobilePlatform;
  deviceId: string;
  appId: string;
  options: SessionOptions;
  signing: SigningCapabilities;
};

export function buildCapabilities({ platform, deviceId, appId, options, signing }: SessionRequest) {
  const ofPlatform =
    platform === 'ios'
      ? {
          platformName: 'iOS',
          'appium:automationName': 'XCUITest',
          'appium:bundleId': appId,
          // In seconds.
          'appium:waitForIdleTimeout': longestRestMs / 1000,
        }
      : {
          platformName: 'Android',
          'appium:automationName': 'UiAutomator2',
          'appium:appPackage': appId,
          // Whichever screen an app opens with, the session counts as begun.
          'appium:appWaitPackage': packagesInFront(appId).join(),
          'appium:appWaitActivity': '*',
          'appium:settings': { waitForIdleTimeout: longestRestMs },
        };
  return {
    ...ofPlatform,
    ...(!options['appium:noReset'] && goesOn[platform]),
    'appium:udid': deviceId,
    'appium:newCommandTimeout': idleSessionSeconds,
    ...options,
    ...signing,
    ...ownerMark,
  };
}
