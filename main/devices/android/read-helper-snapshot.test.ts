import { expect, test } from 'vitest';
import { ANDROID_HELPER_PACKAGES } from '../../../shared/contracts/devices/android-helpers.ts';
import { readHelperSnapshot } from './read-helper-snapshot.ts';

const dump = `
Packages:
  Package [io.appium.settings] (3f2a1c):
    install permissions:
      android.permission.READ_SMS: granted=true
    User 0: ceDataInode=4711 installed=true
      runtime permissions:
        android.permission.READ_SMS: granted=false, flags=[ USER_SET ]
        android.permission.RECORD_AUDIO: granted=true, flags=[ USER_SET ]
        android.permission.RECORD_AUDIO: granted=false
    User 10: ceDataInode=0 installed=true
      runtime permissions:
        android.permission.BLUETOOTH_SCAN: granted=true
`;

const answers = {
  'am get-current-user': '0\n',
  'pm list users': 'Users:\n\tUserInfo{0:Owner:c13} running\n\tUserInfo{10:Work:30} running\n',
  'getprop ro.build.fingerprint': 'google/shiba/shiba:14/AP2A/1:user/release-keys',
  'settings get secure android_id': '9774D56D682E549C',
  'settings get secure enabled_notification_listeners':
    'a.b/.C:io.appium.settings/io.appium.settings.NLService',
  'settings get global animator_duration_scale': '0.5',
  'dumpsys package io.appium.settings': dump,
  'appops get io.appium.settings android:mock_location': 'MOCK_LOCATION: allow; time=+2m ago',
  'appops get io.appium.settings PROJECT_MEDIA': 'No operations.',
};

const read = (changed: Partial<typeof answers> = {}) => {
  const texts: Record<string, string> = { ...answers, ...changed };
  const helpers = ANDROID_HELPER_PACKAGES.map((packageName) => ({
    packageName,
    installed: packageName === 'io.appium.settings',
    versionName: null,
    versionCode: null,
  }));
  return readHelperSnapshot(
    {
      run: async ([, ...command]) => texts[command.join(' ')] ?? 'null',
      readInventory: async () => ({ deviceId: 'R58M123', helpers }),
    },
    new AbortController().signal,
  );
};

test('a snapshot tells what the first user gave the helpers', async () => {
  expect(await read()).toMatchObject({
    users: ['0', '10'],
    settings: { animator_duration_scale: '0.5', hidden_api_policy: null },
    notificationListener: true,
    mockLocation: 'allow',
    projectMedia: 'default',
    runtimePermissions: { READ_SMS: false, RECORD_AUDIO: null, BLUETOOTH_SCAN: null },
  });
});

test('every phone has an identity of its own, also one whose number begins with zeros', async () => {
  const ids = ['1', '774d56d682e549c', '9774d56d682e549c'];
  const snapshots = await Promise.all(ids.map((id) => read({ 'settings get secure android_id': id })));
  expect(new Set(snapshots.map(({ deviceIdentity }) => deviceIdentity)).size).toBe(ids.length);
});

test.each([
  { 'settings get secure android_id': 'null' },
  { 'settings get secure android_id': '09774d56d682e549c' },
  { 'am get-current-user': '11' },
  { 'settings get global animator_duration_scale': 'fast' },
])('nothing is told when the phone answers %o', async (changed) => {
  await expect(read(changed)).rejects.toThrow();
});
