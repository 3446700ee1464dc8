import type { Page } from 'playwright-core';
import { keyboardUser } from '../harness/keyboard-user.ts';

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

/** Presses what begins work on a device, and says no in the window that asks. */
export async function refuseWork(page: Page, press: () => Promise<unknown>): Promise<void> {
  const asked = page.context().waitForEvent('page');
  await press();
  const question = await asked;
  const closed = question.waitForEvent('close');
  const refuse = question.getByRole('button', { name: 'Cancel' }).first();
  await refuse.click().catch(() => {});
  await closed;
}

/** The same with the keys alone, from the button that has the focus. */
export async function allowWorkByKeyboard(page: Page): Promise<void> {
  const asked = page.context().waitForEvent('page');
  await page.keyboard.press('Enter');
  const question = await asked;
  await question.getByRole('checkbox').waitFor();
  const user = await keyboardUser(question);
  await user.tabTo(/^checkbox/);
  await user.press('Space');
  await user.tabTo(/^button "Allow/);
  await user.press('Enter').catch(() => {});
}
