import { writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { pixel } from '../../../dev/devices/sample-phones.ts';
import { installEmulator } from '../../../dev/devices/sdk/install-emulator.ts';
import { connectPhones } from '../../../dev/test/connect-phones.ts';
import type { XcodeTools } from '../ios/xcode-tools.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import { VirtualDeviceManager } from './virtual-device-manager.ts';

const avd = 'Pixel_API_34';
const present = async () => {};

/** A computer with a phone, and an SDK with one emulator image. */
function setUp() {
  const { adbPath, phones } = connectPhones(pixel);
  const sdk = dirname(dirname(adbPath));
  installEmulator(sdk, avd);
  vi.stubEnv('ANDROID_SDK_ROOT', sdk);
  const runEmulator = (serial: string) => phones.plugIn({ serial, model: 'Pixel', avd });
  return { phones, sdk, runEmulator, manager: new VirtualDeviceManager() };
}

test('an emulator is started once and used when Android has booted in it', async () => {
  const { manager } = setUp();
  const off = { id: `android:${avd}`, name: avd, platform: 'android', deviceId: null };
  expect(await manager.list()).toEqual({ devices: [off], unavailable: [] });

  const starting = manager.start(off.id, present);
  await expect(manager.start(off.id, present)).rejects.toThrow('BUSY');
  expect(await starting).toMatchObject({ deviceId: 'emulator-5554', status: 'READY', isRealDevice: false });
  expect(await manager.start(off.id, present)).toMatchObject({ deviceId: 'emulator-5554' });
  expect((await manager.list()).devices).toEqual([{ ...off, deviceId: 'emulator-5554' }]);
});

test('an emulator boots on while another program restarts adb', async () => {
  const { manager, phones } = setUp();
  // Before the list of emulators is read, and while one boots.
  const restarts = [true, false, true];
  const isWanted = async () => {
    if (restarts.shift()) phones.restartAdb();
  };
  expect(await manager.start(`android:${avd}`, isWanted)).toMatchObject({ status: 'READY' });
  expect(restarts).toEqual([]);
});

test('a boot ends when its user leaves, also while Android is still starting', async () => {
  const { manager, phones, runEmulator } = setUp();
  runEmulator('emulator-5554');
  phones.write('emulator-5554', 'properties/sys.boot_completed', '');
  let steps = 0;
  const leave = async () => {
    steps += 1;
    if (steps > 3) throw new Error('SESSION_CHANGED');
  };
  await expect(manager.start(`android:${avd}`, leave)).rejects.toThrow('SESSION_CHANGED');
  await expect(manager.start('android:Gone', present)).rejects.toThrow('DEVICE_NOT_FOUND');
});

test('an emulator that ends right after its start is not waited for', async () => {
  const { manager, sdk } = setUp();
  const emulator = `#!/bin/sh\n[ "$1" != -list-avds ] || { echo ${avd}; exit; }\nexit 1\n`;
  writeFileSync(join(sdk, 'emulator/emulator'), emulator);
  await expect(manager.start(`android:${avd}`, present)).rejects.toThrow('BOOT_FAILED');
});

test('two emulators with the same image cannot be told apart', async () => {
  const { manager, runEmulator } = setUp();
  runEmulator('emulator-5554');
  runEmulator('emulator-5556');
  await expect(manager.start(`android:${avd}`, present)).rejects.toThrow('BOOT_FAILED');
});

test('the store opens for package names alone, on devices that are ready', async () => {
  const { manager, phones } = setUp();
  await manager.openAppStore(pixel.serial, 'com.example');
  for (const app of ['com.example;rm', 'com', 'com.example\nx'])
    await expect(manager.openAppStore(pixel.serial, app)).rejects.toThrow('Invalid store target');
  phones.unplug(pixel.serial);
  await expect(manager.openAppStore(pixel.serial, 'com.example')).rejects.toThrow('Invalid store target');
});

const udid = '5D5C8D3E-0E1B-4B7E-9F5A-3C1D2E4F5A6B';

/** Xcode with one simulator; `fail` names the commands that do not work. */
function xcode(fail: Record<string, 'FAILED' | 'TIMEOUT'> = {}, state = 'Shutdown'): XcodeTools {
  return {
    platform: 'darwin',
    environment: { DEVELOPER_DIR: '/Applications/Xcode.app' },
    async run(program, args) {
      const command = [program, ...args].join(' ');
      const failure = Object.entries(fail).find(([part]) => command.includes(part));
      if (failure) throw new DeviceCommandError(failure[1]);
      // As any simulator that isn't shut down.
      if (command.includes('simctl boot ') && state !== 'Shutdown') throw new DeviceCommandError('FAILED');
      if (command === `xcrun simctl bootstatus ${udid} -b`) state = 'Booted';
      const simulators = [{ udid, name: 'iPhone 15', state }];
      return JSON.stringify({ devices: { 'com.apple.CoreSimulator.SimRuntime.iOS-17-4': simulators } });
    },
  };
}

test.each(['Shutdown', 'Booting'])(
  'a simulator in the state %s boots also where no program can show it',
  async (state) => {
    vi.stubEnv('ANDROID_SDK_ROOT', '/nowhere');
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const manager = new VirtualDeviceManager(xcode({ '/usr/bin/open': 'FAILED' }, state));
    const off = { id: `ios:${udid}`, name: 'iPhone 15 · iOS 17.4', platform: 'ios', deviceId: null };
    expect(await manager.list()).toEqual({ devices: [off], unavailable: ['android'] });
    expect(await manager.start(off.id, present)).toMatchObject({ deviceId: udid, status: 'READY' });
    expect(warn).toHaveBeenCalledWith(
      '[Vostrel virtual device] iOS viewer unavailable; boot readiness confirmed',
    );
    expect((await manager.list()).devices).toEqual([{ ...off, deviceId: udid }]);
  },
);

test.each([
  ['TIMEOUT', 'BOOT_TIMEOUT'],
  ['FAILED', 'BOOT_FAILED'],
] as const)('a simulator whose boot ends with %s fails with %s', async (failure, code) => {
  const manager = new VirtualDeviceManager(xcode({ bootstatus: failure }));
  await expect(manager.start(`ios:${udid}`, present)).rejects.toThrow(code);
});
