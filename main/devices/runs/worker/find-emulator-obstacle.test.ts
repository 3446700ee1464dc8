import { expect, test } from 'vitest';
import { connectPhones } from '../../../../dev/test/connect-phones.ts';
import { AdbManager } from '../../android/adb-manager.ts';
import { ClaimMemory } from './claim-memory.ts';
import { findEmulatorObstacle } from './find-emulator-obstacle.ts';
import type { WorkerSelection } from './worker-selection.ts';

test('another emulator that gets the same id takes no tests until the worker is started for it', async () => {
  const deviceId = 'emulator-5554';
  const { adbPath, phones } = connectPhones({ serial: deviceId, model: 'Pixel', avd: 'Old_phone' });
  const access = { deviceBridge: new AdbManager(adbPath), claimMemory: new ClaimMemory() };
  const { signal } = new AbortController();
  const start = () => {
    const selection: WorkerSelection = { deviceId, platform: 'android' };
    return async () => (await findEmulatorObstacle(access, selection, signal))?.blockedReason;
  };

  const look = start();
  expect(await look()).toBeUndefined();
  phones.write(deviceId, 'avd', 'New_phone');
  expect(await look()).toBe('DEVICE_REPLACED');
  expect(await start()()).toBeUndefined();
  phones.unplug(deviceId);
  expect(await look()).toBe('DEVICE_NOT_READY');
  phones.plugIn({ serial: deviceId, model: 'Pixel' });
  phones.write(deviceId, 'avd', 'Old_phone');
  expect(await look()).toBeUndefined();
});
