import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { autoUpdater } from '../../../dev/shell/auto-updater.ts';
import type { LocalData } from './clean-local-data.ts';
import { type ConnectUpdateFacility, platformUpdates } from './update-facility.ts';
import { UpdateManager } from './update-manager.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function createManager(connectUpdates: ConnectUpdateFacility, isPackaged = true) {
  const manager = new UpdateManager({
    ...({} as LocalData),
    currentVersion: '1.0.0',
    isPackaged,
    connectUpdates,
  });
  manager.onDownloaded = vi.fn();
  manager.onInstallError = vi.fn();
  return manager;
}

test('follows the platform from one release to the next, also past a failed installation', async () => {
  const manager = createManager(platformUpdates(async () => autoUpdater));
  expect(await manager.downloadUpdate()).toMatchObject({ status: 'IDLE' });
  expect(await manager.checkForUpdates()).toMatchObject({ status: 'CHECKING', currentVersion: '1.0.0' });
  autoUpdater.emit('update-available', { version: '2.0.0' });
  expect(await manager.downloadUpdate()).toMatchObject({ status: 'DOWNLOADING', latestVersion: '2.0.0' });
  autoUpdater.emit('download-progress', { percent: 12.5, transferred: 1, total: 8 });
  expect(manager.getStatus()).toMatchObject({ downloadPercent: 12.5, transferredBytes: 1, totalBytes: 8 });
  expect(manager.installUpdate()).toBe(false);

  autoUpdater.emit('update-downloaded');
  expect(manager.onDownloaded).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1500);
  expect(manager.onDownloaded).toHaveBeenCalledOnce();
  expect(await manager.checkForUpdates()).toMatchObject({ status: 'DOWNLOADED', downloadPercent: 100 });
  manager.deferInstallation();

  expect(manager.installUpdate()).toBe(true);
  await vi.advanceTimersByTimeAsync(0);
  expect(autoUpdater.calls).toEqual(['check', 'download', 'install silently and start again']);
  autoUpdater.emit('error');
  expect(manager.onInstallError).toHaveBeenCalledOnce();
  expect(manager.getStatus()).toMatchObject({ status: 'ERROR', messageKey: 'desktopRelease.updateDeferred' });
  await manager.checkForUpdates();
  autoUpdater.emit('update-not-available');
  expect(manager.getStatus()).toMatchObject({ status: 'UP_TO_DATE', latestVersion: undefined });
});

test('takes one step at a time, and none in a development run', async () => {
  const gate = Promise.withResolvers<void>();
  const facility = { check: vi.fn(() => gate.promise), download: vi.fn(), install: vi.fn() };
  const manager = createManager(() => facility);
  const answers = Promise.all([
    manager.checkForUpdates(),
    manager.checkForUpdates(),
    manager.downloadUpdate(),
  ]);
  gate.reject(new Error('offline'));
  expect((await answers).map(({ status }) => status)).toEqual(['ERROR', 'ERROR', 'ERROR']);
  await createManager(() => facility, false).checkForUpdates();
  expect(facility.check).toHaveBeenCalledOnce();
});
