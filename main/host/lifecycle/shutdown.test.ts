import { expect, test, vi } from 'vitest';
import { HostActivity } from '../../core/activity/host-activity.ts';
import { Shutdown } from './shutdown.ts';

function createApplication({ installUpdate = (): boolean => false } = {}) {
  const activity = new HostActivity();
  const fail = () => {
    throw new Error('broken');
  };
  const options = {
    activity,
    webRunService: { stop: vi.fn(fail) },
    desktopServices: { stopExecution: vi.fn().mockResolvedValue({ hadExecution: true, stopped: true }) },
    deviceBridge: { stopRunner: vi.fn() },
    virtualDeviceSetup: { cancel: vi.fn() },
    discardQuestion: { mayDiscard: vi.fn(async () => true), takeBack: vi.fn() },
    currentEngine: () => ({ stop: fail }),
    updateManager: { installUpdate },
    quitShell: vi.fn(),
  };
  return { ...options, shutdown: new Shutdown(options) };
}

test('stops everything for good before the shell may quit', async () => {
  const { activity, shutdown, quitShell, ...services } = createApplication();
  await shutdown.beginQuit();
  for (const stop of [services.webRunService.stop, services.desktopServices.stopExecution]) {
    expect(stop).toHaveBeenCalledExactlyOnceWith({ shutdown: true });
  }
  expect(services.deviceBridge.stopRunner).toHaveBeenCalledOnce();
  expect([activity.isQuitting, shutdown.canQuit, quitShell.mock.calls.length]).toEqual([true, true, 1]);
});

test('works on after an installation that failed, and quits properly the next time', async () => {
  const { activity, shutdown, quitShell, webRunService } = createApplication({ installUpdate: () => true });
  activity.installPending = true;
  await shutdown.beginQuit();
  expect(webRunService.stop).toHaveBeenLastCalledWith({ shutdown: false });
  expect(quitShell).not.toHaveBeenCalled();

  shutdown.abandon();
  expect([activity.isBusy, shutdown.canQuit]).toEqual([false, false]);
  await shutdown.beginQuit();
  expect(webRunService.stop).toHaveBeenLastCalledWith({ shutdown: true });
  expect(quitShell).toHaveBeenCalledOnce();
});
