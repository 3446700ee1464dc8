import { expect, test } from 'vitest';
import { pixel } from '../../../dev/devices/sample-phones.ts';
import { connectPhones } from '../../../dev/test/connect-phones.ts';
import { AdbManager } from './adb-manager.ts';

const { signal } = new AbortController();
const { serial } = pixel;
const settings = { packageName: 'io.appium.settings', versionName: '6.1.0', versionCode: 71 };
const server = { packageName: 'io.appium.uiautomator2.server', versionName: '9.1.0', versionCode: 910 };
const guard = async () => {};

function connectPhone() {
  const { adbPath, phones } = connectPhones(pixel);
  const adb = new AdbManager(adbPath);
  return { phones, maintenance: adb.getHelperMaintenance(serial) };
}

/** What an automation session does to a phone. */
function useAutomation({ phones }: ReturnType<typeof connectPhone>): void {
  phones.install(serial, server);
  phones.write(serial, 'settings/global/hidden_api_policy', '1');
  phones.write(serial, 'settings/global/animator_duration_scale', '0');
}

const statuses = (results: { item: string; status: string }[]) =>
  Object.fromEntries(results.map(({ item, status }) => [item, status]));

test('what the helpers changed for certain is taken back, and nothing else', async () => {
  const phone = connectPhone();
  const { maintenance, phones } = phone;
  phones.install(serial, settings);
  phones.write(serial, 'apps/io.appium.settings/permissions/READ_SMS', 'false');
  const baseline = await maintenance.snapshot(signal);

  useAutomation(phone);
  phones.write(serial, 'apps/io.appium.settings/permissions/READ_SMS', 'true');
  phones.write(serial, 'apps/io.appium.settings/operations/android:mock_location', 'MOCK_LOCATION: allow');
  phones.write(
    serial,
    'settings/secure/enabled_notification_listeners',
    'a.b/.C:io.appium.settings/.NLService',
  );
  const observed = await maintenance.snapshot(signal);
  // By another tool.
  phones.install(serial, { ...server, packageName: `${server.packageName}.test` });

  const results = statuses(await maintenance.cleanup({ baseline, observed, signal, guard }));
  expect(results).toMatchObject({
    hidden_api_policy: 'RESTORED',
    hidden_api_policy_p_apps: 'ALREADY_CLEAN',
    animator_duration_scale: 'PRESERVED_CHANGED',
    'android.mock_location': 'RESTORED',
    'permission.READ_SMS': 'RESTORED',
    original_helper_permissions: 'MANUAL_CHECK_REQUIRED',
    notification_listener: 'RESTORED',
    'io.appium.uiautomator2.server.test': 'PRESERVED_CHANGED',
    'io.appium.uiautomator2.server': 'REMOVED',
    'io.appium.settings': 'PRESERVED_ORIGINAL',
  });
  const after = await maintenance.snapshot(signal);
  expect(after).toMatchObject({
    settings: { hidden_api_policy: null, animator_duration_scale: '0' },
    mockLocation: 'default',
    notificationListener: false,
    runtimePermissions: { READ_SMS: false },
  });
});

test('a phone pulled out in the middle keeps what was done, and says where it ended', async () => {
  const phone = connectPhone();
  const { maintenance, phones } = phone;
  const baseline = await maintenance.snapshot(signal);
  useAutomation(phone);
  const observed = await maintenance.snapshot(signal);
  let changes = 0;
  const unplugBeforeSecond = async () => {
    changes += 1;
    if (changes === 2) phones.unplug(serial);
  };
  const cleanup = maintenance.cleanup({ baseline, observed, signal, guard: unplugBeforeSecond });
  const { results } = await cleanup.catch((error) => error);
  expect(statuses(results)).toMatchObject({ hidden_api_policy: 'RESTORED', [server.packageName]: 'FAILED' });
});

test('another phone, a reset one and one with a work profile are left alone', async () => {
  const { maintenance, phones } = connectPhone();
  const baseline = await maintenance.snapshot(signal);
  const withWorkProfile = { ...baseline, users: ['0', '10'] };
  await expect(maintenance.cleanup({ baseline: withWorkProfile, signal, guard })).rejects.toThrow(
    'ANDROID_HELPERS_USER_UNSUPPORTED',
  );
  phones.write(serial, 'settings/secure/android_id', 'f'.repeat(16));
  await expect(maintenance.cleanup({ baseline, signal, guard })).rejects.toThrow(
    'ANDROID_HELPERS_DEVICE_CHANGED',
  );
  phones.write(serial, 'settings/secure/android_id', 'f'.repeat(15));
  await expect(maintenance.snapshot(signal)).rejects.toThrow('ANDROID_HELPERS_READ_FAILED');
});
