/*
 * Drives the desktop application through an update and through the deletion of its local data. The
 * first test plays the updater by hand: it waits until the application has made a call, then
 * reports the event that follows from it, so the reports have to keep this order. The second uses
 * a profile folder of its own, so that it can look at the disk afterwards.
 */
import { mkdtempSync, readdirSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { profileLayout } from '../../dev/shell/profile-layout.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import { startApplication } from '../harness/start-application.ts';

test('an update installs itself once it is there, and the application outlives one that fails', async () => {
  const { page, desktop } = await startApplication({
    service: { sample: 'empty' },
    signedIn: 'emma',
    packaged: true,
    environment: { APPIMAGE: '/opt/Vostrel.AppImage' },
  });
  // Looks through the whole list of calls, so one that was made before the wait began counts too.
  const told = (call: string) => vi.waitFor(async () => expect(await desktop.updaterCalls()).toContain(call));
  await told('check');
  await desktop.updaterReports('update-available', { version: '9.0.0' });
  await page.getByRole('button', { name: 'Download update' }).click();
  await told('download');
  await desktop.updaterReports('download-progress', { percent: 41.7, transferred: 5, total: 12 });
  // 41.7 is shown as 41%, so the page cuts the fraction off; rounding to the nearest would give
  // 42.
  await page.getByText('41%').waitFor();

  await desktop.updaterReports('update-downloaded');
  await told('install silently and start again');
  // The new version starts beside this one.
  expect(await desktop.hasSingleInstanceLock()).toBe(false);
  await desktop.updaterReports('error');
  // The lock given up for the new version has to be back here, or a later start would run beside
  // this application instead of handing over to it.
  expect(await desktop.hasSingleInstanceLock()).toBe(true);
  await page.getByRole('alert').getByText('The update failed. Try again.').waitFor();

  await desktop.pressTray('Quit Vostrel completely');
  await vi.waitFor(() => expect(desktop.windows()).rejects.toThrow('The application has ended'));
});

test('deleting local data signs the person out and leaves none of it', async () => {
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-journey-'));
  onTestFinished(() => removeFolder(profile));
  const { page } = await startApplication({ service: { sample: 'empty' }, signedIn: 'emma', profile });
  const { userData } = profileLayout(profile);
  // A file this run of the application did not write. The check at the end goes by the ending
  // alone, so it has to be gone as well.
  writeFileSync(join(userData, 'mobile-qa-secrets.enc'), 'from another keychain');

  await page.getByRole('tab', { name: 'Settings' }).click();
  await page.getByRole('tab', { name: 'Local data' }).click();
  await page.getByRole('button', { name: 'Delete local data' }).click();
  // The button in the dialog has the same name as the one that opened it, so the search is kept to
  // the dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'Delete local data' }).click();
  await page.getByRole('button', { name: 'Sign in' }).waitFor();
  await page.getByText('connections on this device were removed').waitFor();
  expect(readdirSync(userData).filter((name) => name.endsWith('.enc'))).toEqual([]);
});
