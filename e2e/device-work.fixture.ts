import type { Page } from 'playwright-core';
import { pixel } from '../dev/devices/sample-phones.ts';
import { WebDriverClient } from '../main/devices/webdriver/webdriver-client.ts';

/** Presses what begins work on a device, and allows it in the window that asks. */
export async function allowWork(page: Page, press: () => Promise<unknown>): Promise<void> {
  const asked = page.context().waitForEvent('page');
  await press();
  const question = await asked;
  await question.getByRole('checkbox').check();
  // The window may close before the click has been reported as done.
  const allow = question.getByRole('button', { name: 'Allow' });
  await allow.click().catch(() => {});
}

/** Taps a button of the sample app, as whoever holds the phone does. */
export async function tapOnPhone(id: string): Promise<void> {
  const app = 'example.dalmuri.app';
  const finger = new WebDriverClient({
    serverUrl: 'http://127.0.0.1:4723',
    platform: 'android',
    deviceId: pixel.serial,
  });
  await finger.startSession(app, { 'appium:noReset': true });
  const button = await finger.findElement('resourceId', `${app}:id/${id}`);
  await finger.tapElement(button?.id ?? '');
  await finger.endSession();
}
