import { expect, test } from 'vitest';
import { fingerprintAppBuild } from '../../../shared/contracts/devices/app-build-fingerprint.ts';
import type { Adb } from './adb.ts';
import { readAndroidAppBuild } from './read-android-app-build.ts';

const packageName = 'com.example.app';
const pathOf = (install: number) => `/data/app/${packageName}-${install}/base.apk`;
const sha256 = 'ab'.repeat(32);

/** Answers with the app's path of each moment, one after the other. */
function phoneWith(...installs: number[]): Adb {
  return async ([, , , tool, ...rest]) =>
    tool === 'pm' ? `package:${pathOf(installs.shift() ?? 0)}\n` : `${sha256}  ${rest[0]}\n`;
}

test('a build is told by the digests of its files', async () => {
  const apks = [{ name: 'base.apk', sha256 }];
  const identity = { schemaVersion: 1, platform: 'ANDROID', packageName, apks } as const;
  expect(await readAndroidAppBuild(phoneWith(1, 1), 'R58M123', packageName)).toEqual({
    ...identity,
    fingerprint: fingerprintAppBuild(identity),
  });
});

test('an app that is updated meanwhile, or cannot be read, has no build', async () => {
  await expect(readAndroidAppBuild(phoneWith(1, 2), 'R58M123', packageName)).rejects.toMatchObject({
    code: 'CHANGED',
  });
  const unplugged: Adb = async () => Promise.reject(new Error('device not found'));
  await expect(readAndroidAppBuild(unplugged, 'R58M123', packageName)).rejects.toMatchObject({
    code: 'UNAVAILABLE',
  });
});

test.each([
  ['-s', packageName, 1000],
  ['R58M123', 'example', 1000],
  ['R58M123', 'com.example;reboot', 1000],
  ['R58M123', packageName, 20_001],
])('nothing runs for %j, %j and %i ms', async (deviceId, name, timeoutMs) => {
  const reading = readAndroidAppBuild(phoneWith(1, 1), deviceId, name, { timeoutMs });
  await expect(reading).rejects.toMatchObject({ code: 'INVALID_INPUT' });
});
