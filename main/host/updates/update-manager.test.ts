import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { autoUpdater } from '../../../dev/shell/auto-updater.ts';
import type { LocalData } from './clean-local-data.ts';
import type { MacReleaseInstaller } from './mac-release-installer.ts';
import { type ConnectUpdateFacility, macUpdates, platformUpdates } from './update-facility.ts';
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

/** Lets the platform tell something once it has taken up its work. */
async function reports(event: string, details?: object) {
  await vi.advanceTimersByTimeAsync(0);
  autoUpdater.emit(event, details);
}

test('follows the platform from one release to the next, also past a failed installation', async () => {
  const manager = createManager(platformUpdates(async () => autoUpdater));
  expect(await manager.downloadUpdate()).toMatchObject({ status: 'IDLE' });
  const check = manager.checkForUpdates();
  expect(manager.getStatus()).toMatchObject({ status: 'CHECKING', currentVersion: '1.0.0' });
  await reports('update-available', { version: '2.0.0' });
  expect(await check).toMatchObject({ status: 'AVAILABLE', latestVersion: '2.0.0' });
  const download = manager.downloadUpdate();
  expect(manager.getStatus()).toMatchObject({ status: 'DOWNLOADING', downloadPercent: 0 });
  await reports('download-progress', { percent: 12.5, transferred: 1, total: 8 });
  expect(manager.getStatus()).toMatchObject({ downloadPercent: 12.5, transferredBytes: 1, totalBytes: 8 });
  expect(manager.installUpdate()).toBe(false);

  await reports('update-downloaded');
  await download;
  expect(manager.onDownloaded).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1500);
  expect(manager.onDownloaded).toHaveBeenCalledOnce();
  expect(await manager.checkForUpdates()).toMatchObject({ status: 'DOWNLOADED', downloadPercent: 100 });
  manager.deferInstallation();

  expect(manager.installUpdate()).toBe(true);
  await reports('error', new Error('refused'));
  expect(autoUpdater.calls).toEqual(['check', 'download', 'install silently and start again']);
  expect(manager.onInstallError).toHaveBeenCalledOnce();
  expect(manager.getStatus()).toMatchObject({ status: 'ERROR', messageKey: 'desktopRelease.updateDeferred' });
  const nextCheck = manager.checkForUpdates();
  await reports('update-not-available');
  expect(await nextCheck).toMatchObject({ status: 'UP_TO_DATE', latestVersion: undefined });
});

test('a facility that could not be loaded once is tried again at the next check', async () => {
  const load = vi.fn(async () => autoUpdater).mockRejectedValueOnce(new Error('EMFILE'));
  const manager = createManager(platformUpdates(load));
  expect(await manager.checkForUpdates()).toMatchObject({ status: 'ERROR' });
  const check = manager.checkForUpdates();
  await reports('update-not-available');
  expect(await check).toMatchObject({ status: 'UP_TO_DATE' });
});

test('says of a version that only its user can install that it is so, until that changes', async () => {
  const mayInstall = vi.fn().mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  const installer = { check: async () => ({ version: '2.0.0' }), canInstall: mayInstall };
  const manager = createManager(macUpdates(installer as unknown as MacReleaseInstaller));
  const messageKey = 'desktopRelease.manualUpdates';
  expect(await manager.checkForUpdates()).toMatchObject({ status: 'AVAILABLE', messageKey });
  expect(await manager.checkForUpdates()).toMatchObject({ status: 'AVAILABLE', messageKey: undefined });
});

test('ends the check of a package that cannot replace itself', async () => {
  const manager = createManager(platformUpdates(async () => autoUpdater));
  autoUpdater.isActive = false;
  expect(await manager.checkForUpdates()).toMatchObject({ status: 'IDLE' });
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
