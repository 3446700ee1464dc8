/*
 * Takes the way through the dialog that starts a web test: a reviewed start up to its verdict, a
 * stored login that arrives late, and environments that are registered, edited and disabled. The
 * tests work in the window and use the service's records for what the window can't arrange, such
 * as a colleague's change or a held reply. In the dialog a review must come before a start, and an
 * environment is saved only against the version that the user has seen.
 */
import { expect, test } from 'vitest';
import { readStart } from '../../dev/service/web-run-start.fixture.ts';
import { deskAccount } from '../../dev/tested-site/counter.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from '../milestones/runner.fixture.ts';
import { allowLocalAddress } from './web-run.fixture.ts';

declare const desktopBridge: DesktopBridge;

const title = 'Whoever lost something reports it without an account';

test('a web test is started from its record once it was reviewed, and followed to its end', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  await openPlan(page, '2.4', 'Lost and found', 'Staging');
  await page.getByRole('button', { name: title, exact: true }).click();
  await page.getByRole('button', { name: 'Run with AI' }).click();

  const dialog = page.getByRole('dialog', { name: 'Run with AI' });
  const start = dialog.getByRole('button', { name: 'Run with AI' });
  // The script has to be on show first, so that the click below is refused for the missing review
  // and not for a missing script.
  await dialog.getByText('"schemaVersion": 1').waitFor();
  await start.click();
  await dialog.getByText('Complete the required fields and confirmation.').waitFor();
  const runs = () => service.control.records.webRuns.where({}).all();
  // The records may hold runs already, so the new one is found later as the run whose id is not in
  // this list.
  const before = runs().map(({ id }) => id);

  await dialog.getByRole('checkbox', { name: 'I reviewed the targets' }).check();
  await allowLocalAddress(page, () => start.click());
  await dialog.waitFor({ state: 'hidden' });
  // Whoever stops the test polling means the phones.
  await page.evaluate(() => desktopBridge.stopWorker());
  const run = () => runs().find(({ id }) => !before.includes(id));
  // Status, verdict and clean-up are polled together, because they need not reach the record at
  // the same moment. Until the run exists, `run` gives undefined and the poll goes on.
  await expect.poll(run).toMatchObject({ status: 'COMPLETED', verdict: 'PASSED', cleanupConfirmed: true });
});

test('a review stands when the stored login is read after it', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  await openPlan(page, '2.4', 'Lost and found', 'Staging');
  const { scope } = await readStart(service, '/desk');
  // Stores the login over the bridge, so that it exists before the dialog is opened for the first
  // time.
  await page.evaluate((of) => desktopBridge.registerWebCredentials(of), { scope, values: deskAccount });
  await page.getByRole('button', { name: 'The desk opens for whoever works there', exact: true }).click();
  const isReviewed = Promise.withResolvers<void>();
  // Holds the project's answer back until the box is ticked. Without this the login could be read
  // first, and the test would pass without meeting the order it is about.
  service.control.delay('GET /api/projects/:projectId', isReviewed.promise);
  await page.getByRole('button', { name: 'Run with AI' }).click();
  const review = page.getByRole('checkbox', { name: 'I reviewed the targets' });
  await review.check();
  isReviewed.resolve();
  await page.getByText('Username and password registered').waitFor();
  // The login's text is visible by now, so a review that its arrival cleared would show here.
  // Deleting the login, by contrast, changes what was reviewed and must clear the box.
  expect(await review.isChecked()).toBe(true);
  await page.getByRole('button', { name: 'Delete local QA account' }).click();
  await expect.poll(() => review.isChecked()).toBe(false);
});

test('an environment is registered where a test is started, and chosen at once', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  await openPlan(page, '2.4', 'Lost and found', 'Staging');
  await page.getByRole('button', { name: title, exact: true }).click();
  await page.getByRole('button', { name: 'Run with AI' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('button', { name: 'Register environment' }).click();
  await dialog.getByLabel('Environment name').fill('Preview');
  await dialog.getByLabel('Base origin').fill('https://preview.example/');
  // The button that opened the form has the same name as the one that submits it; the last match
  // is the latter.
  await dialog.getByRole('button', { name: 'Register environment' }).last().click();
  const chosen = dialog.getByRole('combobox', { name: 'Registered environment' });
  await expect.poll(() => chosen.inputValue()).toBe('Preview · https://preview.example');
});

test('an environment is edited and disabled, but never over what somebody else has changed', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { testEnvironments } = service.control.records;
  const { id = '' } = testEnvironments.where({ name: 'Lost and found, staging' }).first() ?? {};
  // Raises only the version, as a colleague's save would, so the window holds an outdated one
  // while the name stays as it was.
  const changeElsewhere = () => {
    const now = testEnvironments.find(id);
    if (now) testEnvironments.change(now, { version: now.version + 1 });
  };
  await openPlan(page, '2.4', 'Lost and found', 'Staging');
  await page.getByRole('button', { name: title, exact: true }).click();
  await page.getByRole('button', { name: 'Run with AI' }).click();
  const press = (dialog: string, name: string) =>
    page.getByRole('dialog', { name: dialog }).getByRole('button', { name }).last().click();
  const chosen = page.getByRole('combobox', { name: 'Registered environment' });
  // Types without choosing a field, so it relies on the dialog opening with the focus on the name.
  // Control+A makes the new name replace the old one.
  const change = async (name: string) => {
    await press('Run with AI', 'Edit environment');
    await page.keyboard.press('Control+A');
    await page.keyboard.type(name);
  };

  // The first save reaches the service, but its answer is lost, so the window reports an error.
  // Saving the same name again must succeed, although the version may already have moved on
  // through the window's own change.
  service.control.loseReply('PATCH /api/projects/:projectId/web-execution-setup/environments/:id', {
    times: 1,
  });
  await change('Quay');
  await press('Edit environment', 'Save environment');
  await page.getByRole('button', { name: 'Got it' }).click();
  await press('Edit environment', 'Save environment');
  await expect.poll(() => chosen.inputValue()).toMatch(/^Quay/);

  await change('Pier');
  // The change comes after the dialog was opened and filled in, so the save is based on an old
  // version and must be refused.
  changeElsewhere();
  await press('Edit environment', 'Save environment');
  await press('Edit environment', 'Reload environment');
  await page.getByRole('button', { name: 'Reload environment' }).waitFor({ state: 'hidden' });
  // The refused save has written nothing: the record still has the name from before. The typed
  // "Pier" outlasts the reload, as the next save uses it without typing it again.
  expect(testEnvironments.find(id)?.name).toBe('Quay');
  await press('Edit environment', 'Save environment');
  await page.getByText('The environment changed.').waitFor();
  await expect.poll(() => chosen.inputValue()).toMatch(/^Pier/);
  // `and` demands that the button itself has the focus, so keyboard users go on from where they
  // opened the dialog.
  await page.getByRole('button', { name: 'Edit environment' }).and(page.locator(':focus')).waitFor();

  const disable = async () => {
    await press('Run with AI', 'Disable environment');
    await press('Disable environment', 'Disable environment');
  };
  await press('Run with AI', 'Disable environment');
  // Leaving the question with Escape disables nothing and must return the focus to the button that
  // opened it.
  await page.keyboard.press('Escape');
  const opener = page.getByRole('button', { name: 'Disable environment' });
  await expect.poll(() => opener.evaluate((one) => one === document.activeElement)).toBe(true);
  changeElsewhere();
  await disable();
  // The first attempt met the changed version, so the environment is reloaded and the question is
  // gone through again from its beginning.
  await press('Disable environment', 'Reload environment');
  await disable();
  await expect.poll(() => testEnvironments.find(id)?.disabled).toBe(true);
  await expect.poll(() => chosen.inputValue()).toBe('');
  // The disabled environment is no longer chosen, and the focus moves to the field where another
  // can be picked.
  await expect.poll(() => chosen.evaluate((field) => field === document.activeElement)).toBe(true);
});
