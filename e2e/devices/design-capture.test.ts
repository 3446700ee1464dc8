/*
 * Registers screens of a running phone app as designs through the dialog, with a simulated phone
 * and service. The test goes on through a lost reply and an unplugged phone, then checks that
 * closing the dialog gives the focus back and releases the leases on the service. Its steps build
 * on each other: the count of registered designs carries over from the first start to the second.
 */
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { startApplication } from '../harness/start-application.ts';
import { allowWork } from './device-work.fixture.ts';

/** Starts the app from the dialog and allows it in the window that asks. */
async function startApp(page: Page): Promise<void> {
  await allowWork(page, () => page.getByRole('button', { name: 'Start app' }).click());
  await page.getByRole('img', { name: 'Current device screen' }).waitFor();
}

test("screens of a phone's app become designs, also when a reply is lost or the phone is pulled out", async () => {
  const { page, service, devices } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  const add = page.getByRole('button', { name: 'Add design' });
  await add.click();
  await page.getByRole('menuitem', { name: 'Register by running the app' }).click();
  const dialog = page.getByRole('dialog', { name: 'Register designs by running the app' });
  await dialog.getByRole('combobox', { name: 'Platform' }).click();
  await page.getByRole('option', { name: 'Android' }).click();
  await dialog.getByRole('combobox', { name: 'Device' }).click();
  await page.getByRole('option', { name: 'Pixel 8' }).click();
  await startApp(page);

  const screen = dialog.getByRole('img', { name: 'Current device screen' });
  // The image source serves as a fingerprint of the screen: once it differs, the picture has
  // followed the tap made on the phone.
  const welcome = await screen.getAttribute('src');
  devices.phones.inHand(pixel.serial).touch({ tap: 'start' });
  await vi.waitFor(async () => expect(await screen.getAttribute('src')).not.toBe(welcome));

  // Only the first reply is lost, so the same title is sent again with Enter after the message is
  // dismissed. Exactly one record afterwards shows that the repeat made no duplicate.
  service.control.loseReply('POST /api/designs', { times: 1 });
  await page.keyboard.type('Search');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Got it' }).click();
  await page.keyboard.press('Enter');
  await dialog.getByText('1 registered').waitFor();
  const made = () => service.control.records.designs.where({ title: 'Search' }).all();
  expect(made()).toHaveLength(1);

  devices.phones.unplug(pixel.serial);
  await dialog.getByText('The device connection ended').waitFor();
  devices.phones.plugIn(pixel);
  await dialog.getByRole('button', { name: 'Start again' }).click();
  // Starting again asks for permission anew. The count then goes from 1 to 2, so the earlier
  // design survived the broken connection.
  await startApp(page);
  await page.keyboard.press('Enter');
  await dialog.getByText('2 registered').waitFor();

  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  await page.getByTitle('Screen 2').first().waitFor();
  expect(await add.evaluate((button) => button === document.activeElement)).toBe(true);
  // Leases are given back some time after the dialog has gone, hence the retry.
  await vi.waitFor(() => expect(service.control.records.inspectLeases.where({}).all()).toEqual([]));
});
