/*
 * Tests DeviceBridge with real managers whose device listings are replaced, and with a small HTTP
 * server in place of the automation server. The cases follow the bridge's main paths: one shared
 * reading of both platforms, errors kept per platform, the readiness check, the refusal of
 * addresses elsewhere and the lookup of an iOS app.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { AdbManager } from '../android/adb-manager.ts';
import { IosManager } from '../ios/ios-manager.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import { DeviceBridge } from './device-bridge.ts';

const phone: DeviceInfo = { deviceId: 'A', platform: 'android', status: 'READY', isRealDevice: true };
const iphone: DeviceInfo = { ...phone, deviceId: 'I', platform: 'ios', status: 'UNAUTHORIZED' };

type Listing = () => Promise<DeviceInfo[]>;

/**
 * Only the listings are faked. Reading the adb version still goes through the path that doesn't
 * exist, which is why the diagnostics below expect adbAvailable to be false.
 */
function openBridge(listAndroid: Listing, listIos: Listing, automationServer = 'http://127.0.0.1:1') {
  const android = new AdbManager('/no/such/adb');
  const ios = new IosManager();
  android.listDevices = vi.fn(listAndroid);
  ios.listDevices = vi.fn(listIos);
  return {
    android,
    bridge: new DeviceBridge({ android, ios, automationServer, getKnownSessions: () => [] }),
  };
}

/** An automation server that gives everybody the same reply. */
async function serve(reply: string, status = 200): Promise<string> {
  // Port 0 lets the system pick a free port, so the address can be read only after the listening
  // event. The location header has an effect only with a redirect status such as 302.
  const server = createServer((_request, response) => {
    response.writeHead(status, { location: '/elsewhere' }).end(reply);
  });
  onTestFinished(() => void server.close());
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test('whoever asks at the same moment shares one reading', async () => {
  const { android, bridge } = openBridge(
    async () => [phone],
    async () => [iphone],
  );
  // Both calls start before either can finish, so the second finds the first one's reading under
  // way.
  const lists = await Promise.all([bridge.listDevices(), bridge.listDevices()]);
  expect(lists).toEqual([
    [phone, iphone],
    [phone, iphone],
  ]);
  expect(android.listDevices).toHaveBeenCalledOnce();
  // The shared reading has settled by now and was dropped, so this call asks the managers again.
  await bridge.listDevices();
  expect(android.listDevices).toHaveBeenCalledTimes(2);
});

test('a platform that cannot be read is named and hides no device of the other', async () => {
  const notReady = async () => Promise.reject(new DeviceCommandError('UNAVAILABLE', 'XCODE_NOT_READY'));
  const missing = async () => Promise.reject(new DeviceCommandError('UNAVAILABLE'));
  expect(await openBridge(missing, notReady).bridge.getInventorySnapshot()).toEqual({
    devices: [],
    errors: [
      { platform: 'android', code: 'UNAVAILABLE' },
      { platform: 'ios', code: 'UNAVAILABLE', iosSessionFailureCode: 'XCODE_NOT_READY' },
    ],
  });

  // The iOS listing succeeds here, yet its device carries a failure code. The device is still
  // counted, and the platform gets an error with the code FAILED, because no DeviceCommandError
  // was thrown.
  const untrusted = { ...iphone, iosSessionFailureCode: 'IOS_DEVICE_NOT_TRUSTED' } as const;
  expect(await openBridge(missing, async () => [untrusted]).bridge.getDiagnostics()).toMatchObject({
    adbAvailable: false,
    appiumRunning: false,
    devicesConnectedCount: 1,
    inventoryErrors: [
      { platform: 'android', code: 'UNAVAILABLE' },
      { platform: 'ios', code: 'FAILED', iosSessionFailureCode: 'IOS_DEVICE_NOT_TRUSTED' },
    ],
  });
});

// A ready flag counts only with a successful status, without a redirect and in a reply of bounded
// size. The last reply is a little over 1 MiB: the filler alone is 1,048,576 characters.
test.each([
  ['{"value":{"ready":true,"build":{"version":"3.9.0"}}}', 200, true],
  ['{"value":{"ready":false}}', 200, false],
  ['{"value":{"ready":true}}', 500, false],
  ['{"value":{"ready":true}}', 302, false],
  ['<html>', 200, false],
  [`{"value":{"ready":true,"more":"${'x'.repeat(1024 * 1024)}"}}`, 200, false],
])('an automation server that answers %.40s with %i is ready: %s', async (reply, status, isReady) => {
  const { bridge } = openBridge(
    async () => [],
    async () => [],
    await serve(reply, status),
  );
  expect(await bridge.isAppiumReady(new AbortController().signal)).toBe(isReady);
  // Cancelling must reject instead of answering false, or a caller would take its own abort for a
  // server that is down.
  await expect(bridge.isAppiumReady(AbortSignal.abort())).rejects.toThrow('aborted');
});

test('an automation server elsewhere is refused', () => {
  // These fail on the host, the path, the user name and the protocol, in that order. The
  // constructor throws, so no bridge exists with such an address.
  for (const address of [
    'http://10.0.0.7:4723',
    'http://localhost:4723/wd',
    'http://a@localhost:4723',
    'file:///',
  ])
    expect(() =>
      openBridge(
        async () => [],
        async () => [],
        address,
      ),
    ).toThrow('must be local');
});

test('an app is read from one iOS device that is ready', async () => {
  const { signal } = new AbortController();
  const { bridge } = openBridge(
    async () => [],
    async () => [iphone],
  );
  // The device is found by its id, but its status is UNAUTHORIZED, so the call fails before the
  // app is looked up.
  await expect(bridge.readInstalledIosApp('I', 'com.example.app', signal)).rejects.toThrow(
    'IOS_DEVICE_UNAVAILABLE',
  );
});
