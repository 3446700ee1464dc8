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

test('an odd line hides no other device', () => {
  const text = listOf(
    '(no serial number) device usb:1-1',
    'MY PHONE device usb:1-2',
    'R58M123 device model:One',
    'R58M123 device model:Other',
    'R58M124 rescue',
    'R58M125 host',
    'R58M126 detached',
    'R58M127 something new',
    'R58M128 device',
  );
  expect(parseAdbDevices(text).map(({ deviceId, status }) => `${deviceId} ${status}`)).toEqual([
    'R58M123 OFFLINE',
    'R58M124 OFFLINE',
    'R58M125 OFFLINE',
    'R58M126 OFFLINE',
    'R58M128 READY',
  ]);
});

test('a list without its heading is none', () => {
  expect(() => parseAdbDevices('R58M123 device')).toThrow('INVALID_OUTPUT');
});
