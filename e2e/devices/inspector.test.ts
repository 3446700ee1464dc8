/*
 * Registers an app in the Device Inspector, captures its screen and picks elements on it, then
 * makes sure that a screen with a typed password is never captured or stored. In between it tests
 * a short network loss, a quit with unsaved input and a change of project. The test is one long
 * journey, so each step depends on the state that the one before has left. The profile folder is
 * its own, which allows a search through all that the application wrote.
 */
import { mkdtempSync, readdirSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';
import { allowWork } from './device-work.fixture.ts';

const appId = 'example.dalmuri.app';
/**
 * Typed on the phone later and then searched for in the profile, so it must be a text that occurs
 * nowhere else.
 */
const secret = 'moonlight-4711';

async function openInspector(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'Settings' }).click();
  await page.getByRole('tab', { name: 'Devices' }).click();
  await page.getByRole('button', { name: 'Device & app tools' }).click();
  await page.getByRole('button', { name: 'Device Inspector' }).click();
}

const capture = (page: Page) =>
  allowWork(page, () => page.getByRole('button', { name: 'Capture screen' }).click());

/**
 * Goes through all subfolders and compares raw bytes, so binary files are searched for the text as
 * well.
 */
function filesWith(folder: string, text: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .filter((path) => readFileSync(path).includes(text));
}

test('an app is registered and elements are picked on its screen, but never on one with a password', async () => {
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-inspector-'));
  onTestFinished(() => removeFolder(profile));
  const { page, service, devices, desktop } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
    profile,
  });
  const { mobileApps, inspectLeases } = service.control.records;
  // Clears the sample apps, so that the count of 1 below can only mean the app registered here.
  for (const app of mobileApps.where({}).all()) mobileApps.remove(app);

  await openInspector(page);
  await page.getByRole('combobox', { name: 'Project', exact: true }).click();
  await page.getByRole('option', { name: 'Dalmuri' }).first().click();
  await page.getByRole('textbox', { name: 'App name' }).fill('Night ferry');
  await page.getByRole('textbox', { name: 'Package name' }).fill(appId);
  await page.keyboard.press('Enter');
  // The second Enter arrives while the first may still be saving, and must not register the app
  // twice.
  await page.keyboard.press('Enter');
  await page.getByText('Night ferry app information saved').waitFor();
  expect(mobileApps.where({}).all()).toHaveLength(1);

  await page.getByRole('button', { name: 'Select app' }).click();
  const choosePhone = async () => {
    await page.getByRole('combobox', { name: 'Device' }).click();
    await page.getByRole('option', { name: 'Pixel 8' }).click();
  };
  await choosePhone();
  await capture(page);
  const screen = page.getByRole('img', { name: 'Captured device screen' });
  await page.getByRole('button', { name: `${appId}:id/start` }).click();
  await page.getByText('android.widget.Button').waitFor();
  // A short loss of the network takes nothing away.
  await page.context().setOffline(true);
  // The disabled button proves that the page has noticed the loss. Going online before that could
  // leave the case untested.
  await page.getByRole('button', { name: 'Capture screen' }).and(page.locator(':disabled')).waitFor();
  await page.context().setOffline(false);
  // The keys move on from the element picked before the loss, which works only if capture and
  // selection are still there.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await page.getByText('I already have an account').waitFor();

  // Behind other tabs a half-typed app waits, and no picture of a phone.
  const name = page.getByRole('textbox', { name: 'App name' });
  await name.fill('Day ferry');
  await page.getByRole('tab', { name: 'Milestones' }).click();
  await expect.poll(() => screen.count()).toBe(0);
  // The unfinished name holds up the quit with a message box. Cancel keeps the application
  // running, and the steps after it rely on that.
  await desktop.quit();
  await vi.waitFor(async () =>
    expect(await desktop.openMessageBoxes()).toMatchObject([{ message: 'Unsaved changes' }]),
  );
  await desktop.answerMessageBox('Cancel');
  await shellOf(page).project('Harbour').click();
  await openInspector(page);
  // The draft has outlived the other tab, the cancelled quit and the change of project.
  expect(await name.inputValue()).toBe('Day ferry');
  await name.fill('');
  await choosePhone();

  // As whoever holds the phone does.
  devices.phones.inHand(pixel.serial).touch({ tap: 'sign_in' }, { typed: { password: secret } });
  // The work is allowed as before, so the refusal has to come from what is on the screen.
  await capture(page);
  await page.getByText('Screens with passwords, typed text or personal data are not captured').waitFor();
  expect(await screen.count()).toBe(0);
  // Searched while the application is still running, so files it would delete on quitting count
  // too.
  expect(filesWith(profile, secret)).toEqual([]);
  await vi.waitFor(() => expect(inspectLeases.where({}).all()).toEqual([]));
});
