/*
 * Follows the session state the app reports for a phone while a WebDriver client in the test
 * process opens and ends a session on the app's automation server. The state goes from
 * disconnected to connected and back, with the phone pulled out in between.
 */
import { expect, test } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { WebDriverClient } from '../../main/devices/webdriver/webdriver-client.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { startApplication } from '../harness/start-application.ts';

declare const desktopBridge: DesktopBridge;

test('an installed engine opens an app on a phone, until that is pulled out', async () => {
  const { page, devices, automationServer } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: 'appium',
  });
  const readStates = () => page.evaluate(() => desktopBridge.getDeviceSessionStates());
  // With installing forbidden, success means that an engine was already there to be used.
  expect(
    await page.evaluate(() => desktopBridge.prepareAppium({ platform: 'android', allowInstall: false })),
  ).toEqual({ success: true });
  expect(await readStates()).toMatchObject([{ deviceId: pixel.serial, state: 'DISCONNECTED' }]);

  const driver = new WebDriverClient({
    serverUrl: automationServer,
    platform: 'android',
    deviceId: pixel.serial,
  });
  await driver.startSession('example.dalmuri.app', {}, { sessionStartTimeoutMs: 120_000 });
  expect(await readStates()).toMatchObject([{ deviceId: pixel.serial, state: 'CONNECTED' }]);

  devices.phones.unplug(pixel.serial);
  await expect(driver.getPageSource()).rejects.toThrow('Appium command failed (HTTP 500)');
  // Ending fails while the phone is away, yet the session must remain endable: the same call
  // succeeds after plugging in, and only then is the state expected to be disconnected.
  await expect(driver.endSession()).rejects.toThrow();
  devices.phones.plugIn(pixel);
  await driver.endSession();
  expect(await readStates()).toMatchObject([{ deviceId: pixel.serial, state: 'DISCONNECTED' }]);
});
