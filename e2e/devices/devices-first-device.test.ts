/*
 * Walks through the device settings of somebody who is not yet ready to test: a phone to connect,
 * an emulator to install, or an engine to start. The first two tests begin without devices at the
 * connection guide, which openDeviceSettings leaves open. The third has a phone but no running
 * engine, and goes through the check of the computer.
 */
import { expect, test } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

/** A computer without any device, whose user looks for them in the settings. */
async function openDeviceSettings() {
  // No devices are passed, so the list begins empty; a test that wants a phone plugs it in later
  // through the returned phones.
  const { page, devices } = await startApplication({ signedIn: 'seoyeon' });
  const { tab, button } = shellOf(page);
  await tab('Settings').click();
  await tab('Devices').click();
  await page.getByText('No devices are connected.').waitFor();
  await button("Don't see your device? View connection guide").click();
  const guide = page.getByRole('dialog', { name: 'Real device connection guide' });
  return { page, phones: devices.phones, button, guide };
}

test('whoever follows the guide sees their phone as soon as it is plugged in', async () => {
  const { page, phones, guide } = await openDeviceSettings();
  await guide.getByRole('button', { name: 'Show details' }).first().click();
  await guide.getByText('Tap Build number 7 times in a row.').first().waitFor();
  // Seen before plugging in, so the message that follows must come from the open guide noticing
  // the phone, without a refresh.
  await guide.getByText('No real device found yet.').waitFor();
  phones.plugIn(pixel);
  await guide.getByText('Found Pixel 8.').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'View test tools' }).click();
  await page.getByRole('dialog').getByText('Not installed').first().waitFor();
});

test('whoever has no phone installs an emulator after reading its licences, and starts it', async () => {
  const { page, guide, button } = await openDeviceSettings();
  await guide.getByRole('button', { name: 'Start with a virtual device first' }).click();
  const installation = page.getByRole('dialog', { name: 'Virtual device installation' });
  await installation.getByText('Terms & conditions').waitFor();
  // Declining must not be final: the second pass through the guide shows the terms again and can
  // accept them.
  await button('Decline').click();
  await installation.getByText('the license was declined').waitFor();
  await button('Minimize to background').click();

  await button("Don't see your device? View connection guide").click();
  await guide.getByRole('button', { name: 'Start with a virtual device first' }).click();
  await installation.getByText('Terms & conditions').waitFor();
  await button('Accept and continue').click();
  await installation.getByText('License android-sdk-license').waitFor();
  // Leaves the dialog while a further licence still waits for an answer. The installation must
  // then say so in the status bar, whose button leads back to the question.
  await page.keyboard.press('Escape');
  const status = page.getByRole('contentinfo').getByRole('button');
  expect(await status.innerText()).toContain('Review and accept the license below');
  await status.click();
  await button('Accept and continue').click();
  await page.getByRole('contentinfo').getByText('Installed').waitFor();

  await page.keyboard.press('Escape');
  // The status stays after the installation is done, until it is closed by hand.
  await page.getByRole('contentinfo').getByRole('button', { name: 'Close' }).click();
  await page.getByRole('contentinfo').waitFor({ state: 'detached' });
  // The lookahead leaves out the button for test polling: "Start test polling" does not match,
  // while "Start " followed by another name does.
  const start = page.getByRole('button', { name: /^Start (?!test polling)/ });
  await start.click();
  await page.getByText('Connected', { exact: true }).waitFor();
  // The start button has to vanish once the emulator is connected, so it cannot be started twice
  // from here.
  await start.waitFor({ state: 'detached' });
});

test('an engine that is not running is started from the check of the computer', async () => {
  const { page } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  const { tab, button } = shellOf(page);
  // Finds the engine's entry by its state, so waiting for the locator is waiting for the change
  // from missing to ready.
  const engine = (state: string) => page.locator(`[data-runtime=appium][data-state=${state}]`);
  await tab('Settings').click();
  await tab('Devices').click();
  await button('Device & app tools').click();
  await button('Device & SDK check').click();
  await engine('missing').getByRole('button').click();
  await button('Install and continue').click();
  await engine('ready').getByText('Running (3.9.0)').waitFor();
});
