import { expect, test } from 'vitest';
import { pixel } from '../../../dev/devices/sample-phones.ts';
import { connectPhones } from '../../../dev/test/connect-phones.ts';
import type { Adb } from './adb.ts';
import { AdbManager } from './adb-manager.ts';
import { hasPackage } from './has-package.ts';
import { stopUiAutomator } from './stop-ui-automator.ts';

const { signal } = new AbortController();
const server = 'io.appium.uiautomator2.server';

test('the helper apps of a device are told with their versions', async () => {
  const { adbPath, phones } = connectPhones(pixel);
  phones.install(pixel.serial, { packageName: `${server}.test`, versionName: 'null', versionCode: 71 });
  const { helpers } = await new AdbManager(adbPath).getAutomationHelpers(pixel.serial, signal);
  expect(helpers).toEqual([
    { packageName: 'io.appium.settings', installed: false, versionName: null, versionCode: null },
    // The device lists the test app too when it is asked for this one.
    { packageName: server, installed: false, versionName: null, versionCode: null },
    { packageName: `${server}.test`, installed: true, versionName: null, versionCode: '71' },
  ]);
});

test('an app is looked for by its name, and a name with a command in it is none', async () => {
  const asked: string[] = [];
  const adb: Adb = async (args) => {
    asked.push(args.slice(-3).join(' '));
    return 'package:com.example.shop\npackage:com.example.shop.test\n';
  };
  const has = (name: string) => hasPackage(adb, pixel.serial, name, signal);
  expect(await has('com.example.shop')).toBe(true);
  expect(await has('com.example')).toBe(false);
  expect(await has('com.example.shop;reboot')).toBe(false);
  expect(asked).toEqual(['--user 0 com.example.shop', '--user 0 com.example']);
});

test('the automation server counts as stopped when none of its processes is left', async () => {
  const { adbPath, phones } = connectPhones(pixel);
  phones.write(pixel.serial, 'processes', `system_server\n${server}:remote\n${server}.test`);
  await new AdbManager(adbPath).stopUiAutomator2(pixel.serial, signal);

  const revived: Adb = async ([first, , , tool]) =>
    first === 'devices'
      ? 'List of devices attached\nR58M123 device'
      : tool === 'ps'
        ? `NAME\n${server}:remote`
        : '';
  await expect(stopUiAutomator(revived, 'R58M123', signal)).rejects.toMatchObject({ code: 'FAILED' });
});

test('only a device that automation may drive is touched', async () => {
  const emulator = { serial: 'emulator-123', model: 'Pixel 7' };
  const { adbPath, phones } = connectPhones(emulator, pixel);
  phones.plugIn(pixel, 'unauthorized');
  const adb = new AdbManager(adbPath);
  for (const serial of [emulator.serial, pixel.serial, 'unknown', 'a b']) {
    await expect(adb.getAutomationHelpers(serial)).rejects.toMatchObject({ code: 'FAILED' });
    await expect(adb.stopUiAutomator2(serial, signal)).rejects.toMatchObject({ code: 'FAILED' });
  }
});
