import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HostActivity } from '../../core/activity/host-activity.ts';
import { UpdateInstallation } from './update-installation.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('puts a downloaded update off while something runs, and installs it by itself afterwards', async () => {
  let isDeviceHeld = true;
  const activity = new HostActivity();
  const beginQuit = vi.fn(async () => {});
  const deferInstallation = vi.fn();
  const installation = new UpdateInstallation({
    activity,
    deviceUse: { isRefused: () => isDeviceHeld },
    webRunService: { hasPending: () => false },
    updateManager: {
      getStatus: () => ({ status: 'DOWNLOADED', currentVersion: '1.0.0', checkedAt: 0 }),
      deferInstallation,
    },
    shutdown: { beginQuit },
  });

  installation.installWhenIdle();
  await vi.advanceTimersByTimeAsync(5_000);
  expect([deferInstallation.mock.calls.length, beginQuit.mock.calls.length]).toEqual([2, 0]);

  isDeviceHeld = false;
  await vi.advanceTimersByTimeAsync(5_000);
  expect([beginQuit.mock.calls.length, activity.installPending]).toEqual([1, true]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(beginQuit).toHaveBeenCalledOnce();
});
