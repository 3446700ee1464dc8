import { writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import { IosManager } from './ios-manager.ts';
import type { XcodeTools } from './xcode-tools.ts';

type Answer = object | string | Error;

/** Xcode's tools with recorded answers, each by the words that its command holds. */
function xcodeWith(answers: Record<string, Answer>, environment: NodeJS.ProcessEnv = {}) {
  const commands: string[] = [];
  const run: XcodeTools['run'] = async (program, args) => {
    const command = [program, ...args].join(' ');
    commands.push(command);
    const answer = Object.entries(answers).find(([words]) => command.includes(words))?.[1];
    if (answer === undefined || answer instanceof Error) throw answer ?? new DeviceCommandError('FAILED');
    const text = typeof answer === 'string' ? answer : JSON.stringify(answer);
    if (!args.includes('--json-output')) return text;
    writeFileSync(args.at(-1) ?? '', text);
    return '';
  };
  return { commands, ios: new IosManager({ platform: 'darwin', environment, run }) };
}

const ready = {
  'xcode-select': '/Applications/Xcode.app\n',
  '/Applications/Xcode.app/Contents/Developer/usr/bin/xcodebuild -checkFirstLaunchStatus': '',
};
const simulatorId = '5F0C8E0A-8A3F-4C43-9F3E-6F5F0D0C2B11';
const phoneId = '00008110-001A2D3E0C42801E';
const runtime = 'com.apple.CoreSimulator.SimRuntime.';

const simulator = (udid = simulatorId, more = {}) => ({ udid, name: 'iPhone 15', state: 'Booted', ...more });
const phone = (connection = {}, properties = {}) => ({
  hardwareProperties: { platform: 'iOS', udid: phoneId, marketingName: 'iPhone 14' },
  deviceProperties: { osVersionNumber: '17.4', ddiServicesAvailable: true, ...properties },
  connectionProperties: { pairingState: 'paired', tunnelState: 'connected', ...connection },
});

const simctl = (devices: Record<string, object[]>) => ({ 'simctl list': { devices } });
const devicectl = (...devices: object[]) => ({ 'devicectl list devices': { result: { devices } } });

test('simulators come before phones, each with its state', async () => {
  const other = simulatorId.replace('5', '6');
  const { ios } = xcodeWith({
    ...ready,
    ...simctl({
      [`${runtime}iOS-17-4`]: [simulator(), simulator(other, { isAvailable: false }), { udid: 'odd' }],
      [`${runtime}iOS-16-0`]: [simulator(other, { state: 'Shutdown' })],
      [`${runtime}watchOS-10-0`]: [{ unreadable: true }],
    }),
    ...devicectl(
      { hardwareProperties: { platform: 'macOS' }, deviceProperties: {}, connectionProperties: {} },
      { hardwareProperties: { platform: 'iOS', udid: 'x' }, connectionProperties: {} },
      { ...phone(), hardwareProperties: { platform: 'iOS', udid: simulatorId } },
      phone(),
    ),
  });
  expect(await ios.listDevices()).toMatchObject([
    { deviceId: simulatorId, platformVersion: 'iOS 17.4', status: 'READY', isRealDevice: false },
    { deviceId: other, platformVersion: 'iOS 16.0', status: 'OFFLINE' },
    { deviceId: phoneId, model: 'iPhone 14', platformVersion: '17.4', status: 'READY', isRealDevice: true },
  ]);
});

test.each([
  [{ tunnelState: 'disconnected' }, { ddiServicesAvailable: false }, 'READY', undefined],
  [{ tunnelState: 'disconnected', pairingState: 'unpaired' }, {}, 'UNAUTHORIZED', 'IOS_DEVICE_NOT_TRUSTED'],
  [{ tunnelState: 'unavailable' }, {}, 'OFFLINE', undefined],
  [{ tunnelState: undefined, pairingState: 'unpaired' }, {}, 'OFFLINE', 'IOS_DEVICE_NOT_TRUSTED'],
  [{ pairingState: 'unpaired' }, {}, 'UNAUTHORIZED', 'IOS_DEVICE_NOT_TRUSTED'],
  [{}, { developerModeStatus: 'disabled' }, 'UNAUTHORIZED', 'IOS_DEVELOPER_MODE_DISABLED'],
  [{}, { ddiServicesAvailable: undefined }, 'UNAUTHORIZED', undefined],
])('a phone with %o and %o is %s', async (connection, properties, status, iosSessionFailureCode) => {
  const { ios } = xcodeWith({ ...ready, ...simctl({}), ...devicectl(phone(connection, properties)) });
  const [device] = await ios.listDevices();
  expect(device).toMatchObject({ status });
  expect(device?.iosSessionFailureCode).toBe(iosSessionFailureCode);
});

test('one list is enough; without any the simulators say why', async () => {
  expect(await xcodeWith({ ...ready, ...devicectl(phone()) }).ios.listDevices()).toHaveLength(1);

  const twice = simctl({ [`${runtime}iOS-17-4`]: [simulator()], [`${runtime}iOS-17-5`]: [simulator()] });
  await expect(xcodeWith({ ...ready, ...twice }).ios.listDevices()).rejects.toMatchObject({
    code: 'INVALID_OUTPUT',
  });
});

test('an Xcode that is not ready is named as the reason', async () => {
  const notReady = { code: 'UNAVAILABLE', iosSessionFailureCode: 'XCODE_NOT_READY' };
  const lists = { ...simctl({}), ...devicectl() };
  await expect(xcodeWith(lists).ios.listDevices()).rejects.toMatchObject(notReady);
  const relative = xcodeWith({ xcodebuild: '', ...lists }, { DEVELOPER_DIR: 'Xcode.app' });
  await expect(relative.ios.listDevices()).rejects.toMatchObject(notReady);
  // A slow tool tells nothing of Xcode's setup.
  const slow = xcodeWith({ xcodebuild: new DeviceCommandError('TIMEOUT'), ...ready, ...lists });
  await expect(slow.ios.listDevices()).rejects.toMatchObject({ code: 'TIMEOUT' });
});

test('the version of an app is read from the device that has it', async () => {
  const { signal } = new AbortController();
  const app = { bundleIdentifier: 'com.example.app', version: '2.4', bundleVersion: '240' };
  const read = (isRealDevice: boolean, answers: Record<string, Answer>) =>
    xcodeWith(answers).ios.readInstalledApp(
      isRealDevice ? phoneId : simulatorId,
      'com.example.app',
      isRealDevice,
      signal,
    );
  const identity = { bundleId: 'com.example.app', version: '2.4', build: '240' };
  const apps = (...list: object[]) => ({ 'info apps': { result: { apps: list } } });
  expect(await read(true, apps(app))).toMatchObject(identity);
  await expect(read(true, apps(app, app))).rejects.toMatchObject({ code: 'INVALID_OUTPUT' });

  const container = { get_app_container: '/Users/mina/Library/Example.app\n' };
  const info = {
    CFBundleIdentifier: 'com.example.app',
    CFBundleShortVersionString: '2.4',
    CFBundleVersion: '240',
  };
  const fromSimulator = await read(false, { ...container, 'Example.app/Info.plist': info });
  expect(fromSimulator).toEqual(await read(true, apps(app)));
  const foreign = { ...info, CFBundleIdentifier: 'com.other' };
  await expect(read(false, { ...container, plutil: foreign })).rejects.toMatchObject({
    code: 'INVALID_OUTPUT',
  });
});
