import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VirtualDeviceSetupState } from '../../../shared/contracts/devices/virtual-device-setup.ts';
import { HostActivity } from '../../core/activity/host-activity.ts';
import { UpdateInstallation } from './update-installation.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function createInstallation() {
  const activity = new HostActivity();
  const isDeviceHeld = vi.fn(() => false);
  const isExploring = vi.fn(() => false);
  const emulator: { active: boolean; state: VirtualDeviceSetupState } = {
    active: true,
    state: {
      phase: 'LICENSE',
      platform: 'android',
      progress: null,
      license: 'Terms',
      licenseId: '1',
      error: null,
    },
  };
  const mayDiscard = vi.fn(async () => true);
  const beginQuit = vi.fn(async () => {
    activity.isQuitting = true;
  });
  const deferInstallation = vi.fn();
  const installation = new UpdateInstallation({
    activity,
    deviceUse: { isRefused: isDeviceHeld },
    discoveryController: { isBusy: isExploring },
    webRunService: { hasPending: () => false },
    virtualDeviceSetup: emulator,
    updateManager: {
      getStatus: () => ({ status: 'DOWNLOADED', currentVersion: '1.0.0', checkedAt: 0 }),
      deferInstallation,
    },
    discardQuestion: { mayDiscard },
    shutdown: { beginQuit },
  });
  return {
    activity,
    isDeviceHeld,
    isExploring,
    emulator,
    mayDiscard,
    beginQuit,
    deferInstallation,
    installation,
  };
}

test('puts a downloaded update off while something runs or is written, and installs it by itself afterwards', async () => {
  const {
    activity,
    isDeviceHeld,
    isExploring,
    emulator,
    mayDiscard,
    beginQuit,
    deferInstallation,
    installation,
  } = createInstallation();
  isDeviceHeld.mockReturnValue(true);
  installation.installWhenIdle();
  isDeviceHeld.mockReturnValue(false);
  isExploring.mockReturnValue(true);
  await vi.advanceTimersByTimeAsync(5_000);
  isExploring.mockReturnValue(false);
  emulator.state = { ...emulator.state, phase: 'DOWNLOADING' };
  await vi.advanceTimersByTimeAsync(5_000);
  expect([deferInstallation.mock.calls.length, beginQuit.mock.calls.length]).toEqual([3, 0]);

  activity.isPageUnsaved = true;
  // Its licence may wait for ever.
  emulator.state = { ...emulator.state, phase: 'LICENSE' };
  await vi.advanceTimersByTimeAsync(60_000);
  expect([deferInstallation.mock.calls.length, beginQuit.mock.calls.length]).toEqual([3, 0]);

  activity.isPageUnsaved = false;
  await vi.advanceTimersByTimeAsync(5_000);
  expect([beginQuit.mock.calls.length, activity.installPending]).toEqual([1, true]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect([beginQuit.mock.calls.length, mayDiscard.mock.calls.length]).toEqual([1, 0]);
});

test('a restart by hand happens only if it is still wanted and possible after the question', async () => {
  const { isDeviceHeld, mayDiscard, beginQuit, deferInstallation, installation } = createInstallation();
  mayDiscard.mockResolvedValueOnce(false);
  expect(await installation.tryInstallUpdate()).toBe(false);

  mayDiscard.mockImplementationOnce(async () => {
    isDeviceHeld.mockReturnValue(true);
    return true;
  });
  expect(await installation.tryInstallUpdate()).toBe(false);
  expect([deferInstallation.mock.calls.length, beginQuit.mock.calls.length]).toEqual([1, 0]);

  isDeviceHeld.mockReturnValue(false);
  expect(await installation.tryInstallUpdate()).toBe(true);
});
