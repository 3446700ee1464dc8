import { expect, test } from 'vitest';
import {
  ANDROID_HELPER_PACKAGES,
  type HelperInventory,
} from '../../../shared/contracts/devices/android-helpers.ts';
import {
  HELPER_GLOBAL_SETTINGS,
  HELPER_RUNTIME_PERMISSIONS,
  type HelperPackage,
  type HelperSnapshot,
} from './helper-snapshot.ts';
import { type Judgement, judgeHelperApp, judgeHelperChanges } from './judge-helper-changes.ts';

type Change = {
  settings?: Partial<HelperSnapshot['settings']>;
  permissions?: Partial<HelperSnapshot['runtimePermissions']>;
  apps?: Partial<Record<HelperPackage, string>>;
} & Partial<Pick<HelperSnapshot, 'mockLocation' | 'projectMedia' | 'notificationListener'>>;

const allOf = <Name extends string, Value>(names: readonly Name[], value: Value) =>
  Object.fromEntries(names.map((name) => [name, value])) as Record<Name, Value>;

/** A phone with the settings helper in its first version, but for the change. */
function snapshot({ settings, permissions, apps, ...change }: Change = {}): HelperSnapshot {
  const versions: Change['apps'] = { 'io.appium.settings': '1', ...apps };
  const helpers: HelperInventory['helpers'] = ANDROID_HELPER_PACKAGES.map((packageName) => {
    const versionCode = versions[packageName] ?? null;
    return { packageName, installed: versionCode !== null, versionName: versionCode, versionCode };
  });
  return {
    inventory: { deviceId: 'R58M123', helpers },
    fingerprint: 'f',
    deviceIdentity: 'd',
    user: '0',
    users: ['0'],
    settings: { ...allOf(HELPER_GLOBAL_SETTINGS, null), ...settings },
    runtimePermissions: { ...allOf(HELPER_RUNTIME_PERMISSIONS, false), ...permissions },
    notificationListener: false,
    mockLocation: 'default',
    projectMedia: 'default',
    ...change,
  };
}

/** What happens to a thing: a status, or the command that takes it back. */
const outcome = (judgement?: Judgement) =>
  typeof judgement === 'object' ? judgement.command.join(' ') : judgement;

const listener = 'io.appium.settings/.NLService';
const sms = { READ_SMS: true };

test.each<[item: string, baseline: Change, current: Change, outcome: string]>([
  ['hidden_api_policy', {}, {}, 'ALREADY_CLEAN'],
  [
    'hidden_api_policy',
    {},
    { settings: { hidden_api_policy: '1' } },
    'shell settings delete global hidden_api_policy',
  ],
  [
    'hidden_api_policy',
    { settings: { hidden_api_policy: '0' } },
    {},
    'shell settings put global hidden_api_policy 0',
  ],
  ['hidden_api_policy', {}, { settings: { hidden_api_policy: '2' } }, 'PRESERVED_CHANGED'],
  ['animator_duration_scale', {}, { settings: { animator_duration_scale: '1' } }, 'PRESERVED_CHANGED'],
  [
    'android.mock_location',
    {},
    { mockLocation: 'allow' },
    'shell appops set io.appium.settings android:mock_location default',
  ],
  ['PROJECT_MEDIA', {}, { projectMedia: 'deny' }, 'PRESERVED_CHANGED'],
  [
    'permission.READ_SMS',
    {},
    { permissions: sms },
    'shell pm revoke --user 0 io.appium.settings android.permission.READ_SMS',
  ],
  ['permission.READ_SMS', { permissions: { READ_SMS: null } }, { permissions: sms }, 'MANUAL_CHECK_REQUIRED'],
  ['permission.READ_SMS', { permissions: sms }, {}, 'PRESERVED_CHANGED'],
  ['original_helper_permissions', {}, {}, 'MANUAL_CHECK_REQUIRED'],
  [
    'notification_listener',
    {},
    { notificationListener: true },
    `shell cmd notification disallow_listener ${listener}`,
  ],
  ['notification_listener', { notificationListener: true }, {}, 'PRESERVED_CHANGED'],
])('%s: from %o to %o ends in %s', (item, before, now, expected) => {
  const current = snapshot(now);
  const judged = new Map(judgeHelperChanges({ baseline: snapshot(before), observed: current, current }));
  expect(outcome(judged.get(item))).toBe(expected);
});

const server = 'io.appium.uiautomator2.server';

test.each<[baseline: Change, observed: Change | undefined, current: Change, outcome: string]>([
  [{ apps: { [server]: '1' } }, {}, { apps: { [server]: '2' } }, 'PRESERVED_ORIGINAL'],
  [{}, { apps: { [server]: '1' } }, {}, 'ALREADY_CLEAN'],
  [{}, { apps: { [server]: '1' } }, { apps: { [server]: '1' } }, `uninstall ${server}`],
  [{}, { apps: { [server]: '1' } }, { apps: { [server]: '2' } }, 'PRESERVED_CHANGED'],
  [{}, undefined, { apps: { [server]: '1' } }, 'PRESERVED_CHANGED'],
])('the server app: from %o, left as %o, to %o ends in %s', (before, left, now, expected) => {
  const states = { baseline: snapshot(before), current: snapshot(now), observed: left && snapshot(left) };
  expect(outcome(judgeHelperApp(server, states))).toBe(expected);
});
