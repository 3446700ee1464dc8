import { execFileSync } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { removeFolder } from '../../test/remove-folder.ts';
import { openDevices } from '../devices.ts';
import { pixel } from '../sample-phones.ts';
import { closeBrowser } from './app-page.ts';
import type { CommandName } from './command-name.ts';
import type { CommandBody } from './commands.ts';
import { DrivenPhones } from './driven-phones.ts';

const folder = mkdtempSync(join(tmpdir(), 'vostrel-phones-'));
const { phones, environment } = openDevices(folder, [pixel]);
const hand = phones.inHand(pixel.serial);
// The phones' browser would end with the test that opened the first of them.
beforeAll(async () => {
  await drive();
});
afterAll(async () => {
  await closeBrowser();
  removeFolder(folder);
});

/** A session of a server that has just started. */
async function drive(launch = {}) {
  const app = { platformName: 'Android', udid: pixel.serial, appPackage: 'example.dalmuri.app' };
  const phone = await new DrivenPhones(environment.ANDROID_SDK_ROOT).beginSession({ ...app, ...launch });
  const { signal } = new AbortController();
  const ask = (name: CommandName, body: Partial<CommandBody> = {}, ref?: string) =>
    phone.carryOut(name, body as CommandBody, signal, ref);
  const on = async (name: CommandName, id: string, text = '') => {
    const found = await ask('findElements', {
      using: 'xpath',
      value: `//*[contains(@resource-id, "id/${id}")]`,
    });
    const [ref = ''] = Object.values((found as Record<string, string>[])[0] ?? {});
    return ask(name, { text }, ref);
  };
  return { ask, on };
}

test('a phone stays as it was left when its automation server ends, and tells what was done on it', async () => {
  const first = await drive();
  for (const id of ['look_around', 'tab_trips']) await first.on('click', id);
  await first.on('setValue', 'login_email', 'emma@dalmuri.example');

  const second = await drive({ autoLaunch: false, noReset: true });
  expect(hand.state?.typed.login_email).toBe('emma@dalmuri.example');
  await second.on('setValue', 'login_password', 'moon');
  await second.on('click', 'login_button');
  await second.on('getText', 'trip_0');
  expect(hand.taps).toEqual(['look_around', 'tab_trips', 'login_button']);

  await drive({ noReset: true, forceAppLaunch: true });
  expect(hand.state).toMatchObject({ trail: [{ screen: 'welcome' }], kept: { isSignedIn: true } });
  await drive();
  expect(hand.state?.kept.isSignedIn).toBe(false);
});

test('another app comes to the front by a tap, by whoever holds the phone, and when the app is left', async () => {
  const { ask, on } = await drive();
  for (const id of ['look_around', 'tab_more', 'more_harbours']) await on('click', id);
  expect(await ask('getCurrentPackage')).toBe('com.google.android.permissioncontroller');
  hand.touch({ tap: 'permission_deny_button' });
  expect(await ask('getCurrentPackage')).toBe('example.dalmuri.app');
  hand.touch({ trail: [{ screen: 'welcome' }, { screen: 'browser' }] });
  expect(await ask('getPageSource')).toContain('package="com.android.chrome"');
  hand.touch({ isRestless: true });
  expect(await ask('getPageSource')).not.toBe(await ask('getPageSource'));
  for (const _ of [1, 2]) await ask('back');
  expect(await ask('getCurrentPackage')).toBe('com.google.android.apps.nexuslauncher');
});

test('commands are carried out one after another, in the manner that was chosen for them', async () => {
  const { ask } = await drive();
  const order: string[] = [];
  const told = (name: CommandName) =>
    ask(name).then(
      () => order.push(name),
      (error) => order.push(`${name}: ${error.message}`),
    );
  hand.behave({ getPageSource: { hangs: true }, getOrientation: { error: 'timeout' } });
  const answers = (['getPageSource', 'getOrientation', 'getWindowRect'] as const).map(told);
  await expect.poll(() => hand.commands.at(-1)?.name).toBe('getPageSource');
  expect(order).toEqual([]);
  hand.behave({ getOrientation: { error: 'timeout' } });
  await Promise.all(answers);
  expect(order).toEqual(['getPageSource', 'getOrientation: timeout', 'getWindowRect']);

  const stop = ['-s', pixel.serial, 'shell', 'am', 'force-stop', 'io.appium.uiautomator2.server'];
  execFileSync(join(environment.ANDROID_SDK_ROOT, 'platform-tools/adb'), stop);
  await expect(ask('back')).rejects.toThrow('unknown error');
  phones.unplug(pixel.serial);
  await expect(drive()).rejects.toThrow('session not created');
  phones.plugIn(pixel);
});
