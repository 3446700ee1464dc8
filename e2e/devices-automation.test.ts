/*
 * Opens an app on a phone through the automation engine and reads from the desktop bridge how the
 * application sees that phone. The engine has to be prepared first, as the WebDriver client then
 * speaks to it directly. The application is not told of the session and has to notice its start
 * and end by itself.
 */
import { expect, test } from 'vitest';
import { pixel } from '../dev/devices/sample-phones.ts';
import { WebDriverClient } from '../main/devices/webdriver/webdriver-client.ts';
import type { DesktopBridge } from '../shared/contracts/channels/desktop-bridge.ts';
import { startApplication } from './harness/start-application.ts';

declare const desktopBridge: DesktopBridge;

test('an installed engine opens an app on a phone, which then counts as connected', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon', devices: [pixel], automationEngine: true });
  const readStates = () => page.evaluate(() => desktopBridge.getDeviceSessionStates());
  expect(
    await page.evaluate(() => desktopBridge.prepareAppium({ platform: 'android', allowInstall: false })),
  ).toEqual({ success: true });
  // A running engine alone does not make the phone count as connected; the session below does.
  expect(await readStates()).toMatchObject([{ deviceId: pixel.serial, state: 'DISCONNECTED' }]);

  const driver = new WebDriverClient('http://127.0.0.1:4723', 'android', pixel.serial);
  // The start of the session may take up to two minutes.
  await driver.startSession('example.dalmuri.app', {}, { sessionStartTimeoutMs: 120_000 });
  expect(await readStates()).toMatchObject([{ deviceId: pixel.serial, state: 'CONNECTED' }]);
  await driver.endSession();
  expect(await readStates()).toMatchObject([{ deviceId: pixel.serial, state: 'DISCONNECTED' }]);
});
