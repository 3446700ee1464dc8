import { expect, test } from 'vitest';
import { parseAdbDevices } from './list-android-devices.ts';

const listOf = (...lines: string[]) => ['List of devices attached', ...lines, ''].join('\n');

test('each device is told with its state, whatever adb adds to it', () => {
  const text = listOf(
    '* daemon started successfully',
    'emulator-5554 device product:sdk model:Pixel_7 device:emu',
    'R58M123 no permissions (user in plugdev group)',
    'R58M124 no permissions; see [https://developer.android.com/tools/device.html]',
    'R58M125\tunauthorized usb:1-4',
    '192.168.0.7:5555 offline',
  );
  expect(parseAdbDevices(text)).toMatchObject([
    { deviceId: 'emulator-5554', model: 'Pixel 7', status: 'READY', isRealDevice: false },
    { deviceId: 'R58M123', status: 'UNAUTHORIZED', isRealDevice: true },
    { deviceId: 'R58M124', status: 'UNAUTHORIZED' },
    { deviceId: 'R58M125', status: 'UNAUTHORIZED' },
    { deviceId: '192.168.0.7:5555', status: 'OFFLINE' },
  ]);
});

test.each([
  ['without its heading', 'R58M123 device'],
  ['with an unknown state', listOf('R58M123 host')],
  ['with one device twice', listOf('R58M123 device', 'R58M123 offline')],
])('a list %s hides no device but fails', (_case, text) => {
  expect(() => parseAdbDevices(text)).toThrow('INVALID_OUTPUT');
});
