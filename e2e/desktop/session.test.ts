import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startService } from '../../dev/service/service.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import { openAccount } from '../harness/account.ts';
import { startApplication } from '../harness/start-application.ts';

test('a person signs in through the system browser, comes back signed in, and signs out', async () => {
  const service = await startService({ sample: 'empty' });
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-journey-'));
  onTestFinished(async () => {
    await service.stop();
    removeFolder(profile);
  });

  const first = await startApplication({ service, profile });
  await first.desktop.setSystemBrowser({ person: 'Emma' });
  await first.page.getByRole('button', { name: 'Sign in' }).click();
  await (await openAccount(first.page)).getByText('emma.lindqvist@dalmuri.example').waitFor();
  expect(await first.desktop.addressesOpened()).toEqual([
    expect.stringContaining(`${service.origin}/desktop-auth?`),
  ]);
  await first.stop();

  const second = await startApplication({ service, profile });
  const account = await openAccount(second.page);
  await account.getByText('emma.lindqvist@dalmuri.example').waitFor();
  await account.getByRole('button', { name: 'Sign out' }).click();
  await second.page.getByRole('button', { name: 'Sign in' }).waitFor();
  await second.stop();

  const third = await startApplication({ service, profile });
  await third.page.getByRole('button', { name: 'Sign in' }).waitFor();
});

test('a sign-in that is given up or cannot open the browser leaves the gate usable', async () => {
  const { page, desktop } = await startApplication({ service: { sample: 'empty' } });
  const signIn = page.getByRole('button', { name: 'Sign in' });

  await desktop.setSystemBrowser({ behaviour: 'ignores' });
  await signIn.click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('alert').waitFor();

  await desktop.setSystemBrowser({ behaviour: 'fails' });
  await signIn.click();
  await page.getByRole('alert').waitFor();

  await desktop.setSystemBrowser({ behaviour: 'signs in' });
  await signIn.click();
  await openAccount(page);
});

test('the gate says when the service cannot be reached, and is gone once it answers', async () => {
  const service = await startService({ sample: 'empty' });
  onTestFinished(() => service.stop());
  const recover = service.control.fail('GET /api/mobile-automation/auth/desktop-session', 503);
  const { page } = await startApplication({ service, signedIn: 'emma' });
  await page.getByRole('alert').getByText('can’t be reached').waitFor();
  recover();
  await openAccount(page);
});

test('signing out takes effect at once, however slow the service is', async () => {
  const service = await startService({ sample: 'empty' });
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-journey-'));
  onTestFinished(async () => {
    await service.stop();
    removeFolder(profile);
  });
  const { page, stop } = await startApplication({ service, profile, signedIn: 'emma' });
  const account = await openAccount(page);
  const answer = Promise.withResolvers<void>();
  service.control.delay('DELETE /api/mobile-automation/auth/desktop-session', answer.promise);
  await account.getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('button', { name: 'Sign in' }).click();
  await openAccount(page);
  await (await openAccount(page)).getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('button', { name: 'Sign in' }).waitFor();
  await stop('kill');
  answer.resolve();

  const next = await startApplication({ service, profile });
  await next.page.getByRole('button', { name: 'Sign in' }).waitFor();
});

test('whom the service could not verify at the start signs in again with one click', async () => {
  const service = await startService({ sample: 'empty' });
  onTestFinished(() => service.stop());
  const recover = service.control.fail('GET /api/mobile-automation/auth/desktop-session', 503);
  const { page, desktop } = await startApplication({ service, signedIn: 'emma' });
  const signIn = page.getByRole('button', { name: 'Sign in' });
  await signIn.waitFor();
  recover();
  await signIn.click();
  await openAccount(page);
  expect(await desktop.addressesOpened()).toEqual([]);
});
