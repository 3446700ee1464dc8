import { act, fireEvent, screen, within } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import type { UpdateStatus } from '../../../shared/contracts/channels/update-status.ts';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import { PageSession } from '../../core/session/page-session.fixture.tsx';
import { createSessionQueryClient } from '../../core/session/session-query-client.ts';
import { UpdateDialog } from './update-dialog.tsx';

const download = catalogs['desktopUpdate.download'].ko;
const restart = catalogs['desktopUpdate.restart'].ko;

test.each<[UpdateStatus['status'], opened: string[], action: string, acted: string[]]>([
  ['AVAILABLE', ['download'], download, ['download', 'download']],
  ['DOWNLOADED', [], restart, ['install']],
  ['ERROR', [], download, ['download']],
])('an update that is %s', async (status, opened, action, acted) => {
  const calls: string[] = [];
  const info: UpdateStatus = { status, currentVersion: '1.0.0', latestVersion: '1.1.0', checkedAt: 0 };
  showWidgets(
    <UpdateDialog
      info={info}
      onDownload={async () => void calls.push('download')}
      onInstall={async () => void calls.push('install')}
    />,
  );
  await act(async () => fireEvent.click(screen.getByRole('button', { name: download })));
  expect(calls).toEqual(opened);
  const button = within(screen.getByRole('dialog')).getByRole('button', { name: action });
  await act(async () => fireEvent.click(button));
  expect(calls).toEqual(acted);
});

test('a version that only the user can install is not downloaded', async () => {
  const onDownload = vi.fn();
  const messageKey = 'desktopRelease.manualUpdates';
  const info: UpdateStatus = {
    status: 'AVAILABLE',
    currentVersion: '1.0.0',
    latestVersion: '1.1.0',
    checkedAt: 0,
    messageKey,
  };
  showWidgets(<UpdateDialog info={info} onDownload={onDownload} onInstall={vi.fn()} />);
  await act(async () => fireEvent.click(screen.getByRole('button')));
  within(screen.getByRole('dialog')).getByText(catalogs[messageKey].ko);
  expect(screen.queryByRole('button', { name: download })).toBeNull();
  expect(onDownload).not.toHaveBeenCalled();
});

test('shows nothing without a newer version and cannot be left while it works', async () => {
  const info: UpdateStatus = {
    status: 'UP_TO_DATE',
    currentVersion: '1.1.0',
    latestVersion: '1.1.0',
    checkedAt: 0,
  };
  const dialogFor = (change: Partial<UpdateStatus>) => (
    <UpdateDialog info={{ ...info, ...change }} onDownload={vi.fn()} onInstall={vi.fn()} />
  );
  const { rerender } = showWidgets(dialogFor({}));
  expect(screen.queryByRole('button')).toBeNull();

  rerender(dialogFor({ status: 'DOWNLOADING', latestVersion: '1.2.0', downloadPercent: 99.9 }));
  fireEvent.click(screen.getByRole('button', { name: download }));
  screen.getByText('99%');
  fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' });
  expect(screen.getByRole('dialog')).toBeDefined();
});

test('an update that waits for test polling alone lets the user stop it, unless a test has begun', async () => {
  let worker = { status: 'polling', deviceId: 'R3CW', platform: 'android' };
  const stopWorker = vi.fn(async () => {
    worker = { ...worker, status: 'stopped' };
    return worker;
  });
  vi.stubGlobal('desktopBridge', {
    getWorkerState: async () => worker,
    listDevices: async () => [],
    stopWorker,
  });
  const info: UpdateStatus = {
    status: 'DOWNLOADED',
    currentVersion: '1.0.0',
    latestVersion: '1.1.0',
    checkedAt: 0,
    messageKey: 'desktopRelease.updateDeferred',
  };
  showWidgets(
    <PageSession client={createSessionQueryClient()}>
      <UpdateDialog info={info} onDownload={vi.fn()} onInstall={vi.fn()} />
    </PageSession>,
  );
  fireEvent.click(screen.getByRole('button', { name: download }));
  const name = catalogs['desktopWorker.stop'].ko;
  const stop = await screen.findByRole('button', { name });
  worker = { ...worker, status: 'running' };
  fireEvent.click(stop);
  await vi.waitFor(() => expect(screen.queryByRole('button', { name })).toBeNull());
  expect(stopWorker).not.toHaveBeenCalled();

  worker = { ...worker, status: 'polling' };
  fireEvent.click(await screen.findByRole('button', { name }));
  await vi.waitFor(() => expect(stopWorker).toHaveBeenCalledOnce());
  await vi.waitFor(() => expect(screen.queryByRole('button', { name })).toBeNull());
});
