import { expect, test } from 'vitest';
import { pixel } from '../../../dev/devices/sample-phones.ts';
import { connectPhones } from '../../../dev/test/connect-phones.ts';
import { AdbManager } from './adb-manager.ts';

const { signal } = new AbortController();
const { serial } = pixel;
const server = 'io.appium.uiautomator2.server';

async function usePhone() {
  const { adbPath, phones } = connectPhones(pixel);
  const maintenance = new AdbManager(adbPath).getHelperMaintenance(serial);
  const baseline = await maintenance.snapshot(signal);
  phones.write(serial, 'settings/global/hidden_api_policy', '1');
  phones.install(serial, { packageName: server, versionName: '9.1.0', versionCode: 910 });
  return { phones, maintenance, baseline, observed: await maintenance.snapshot(signal) };
}

const statuses = (results: { item: string; status: string }[]) =>
  Object.fromEntries(results.map(({ item, status }) => [item, status]));

test('a phone that was used for automation becomes as it was before', async () => {
  const { maintenance, baseline, observed } = await usePhone();
  const results = await maintenance.cleanup({ baseline, observed, signal, guard: async () => {} });
  expect(statuses(results)).toMatchObject({ hidden_api_policy: 'RESTORED', [server]: 'REMOVED' });
  expect(await maintenance.snapshot(signal)).toEqual(baseline);
});

test('a phone pulled out in the middle keeps what was done, and says where it ended', async () => {
  const { phones, maintenance, baseline, observed } = await usePhone();
  let changes = 0;
  const unplugBeforeSecond = async () => {
    changes += 1;
    if (changes === 2) phones.unplug(serial);
  };
  const cleanup = maintenance.cleanup({ baseline, observed, signal, guard: unplugBeforeSecond });
  const { results } = await cleanup.catch((error) => error);
  expect(statuses(results)).toMatchObject({ hidden_api_policy: 'RESTORED', [server]: 'FAILED' });
});

test('a reset phone and one with a work profile are left alone', async () => {
  const { phones, maintenance, baseline } = await usePhone();
  const guard = async () => {};
  const withWorkProfile = { ...baseline, users: ['0', '10'] };
  await expect(maintenance.cleanup({ baseline: withWorkProfile, signal, guard })).rejects.toThrow(
    'ANDROID_HELPERS_USER_UNSUPPORTED',
  );
  phones.write(serial, 'settings/secure/android_id', 'f'.repeat(16));
  await expect(maintenance.cleanup({ baseline, signal, guard })).rejects.toThrow(
    'ANDROID_HELPERS_DEVICE_CHANGED',
  );
});
