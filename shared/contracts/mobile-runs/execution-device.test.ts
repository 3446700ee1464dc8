/*
 * Runs both device checks on the same rows, which shows where they part: the iOS rows never allow
 * a run, but some allow discovery.
 */
import { expect, it } from 'vitest';
import { isAndroidExecutionDevice, isDiscoveryDevice } from './execution-device.ts';

const udid = '00008110-001A2B3C4D5E6F70';
const uuid = '0D9C1A52-6B1E-4F0A-9F52-3D1B7F6F0C11';

// The same UUID fails as a real device and passes as a simulator, because isRealDevice picks the
// key pattern.
it.each([
  ['ANDROID', true, 'R58M12ABC', true, true],
  ['android', false, 'emulator-5554', true, true],
  ['android', false, 'emulator-123', false, false],
  ['android', false, 'Emulator-5554', false, false],
  ['ios', true, udid, false, true],
  ['ios', true, uuid, false, false],
  ['ios', false, uuid, false, true],
  ['ios', false, 'a'.repeat(40), false, false],
])('%s, real %s, %s', (platform, isRealDevice, deviceKey, runs, explores) => {
  const device = { platform, isRealDevice, deviceKey };
  expect(isAndroidExecutionDevice(device)).toBe(runs);
  expect(isDiscoveryDevice(device)).toBe(explores);
});
