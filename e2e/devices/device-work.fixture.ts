import type { Page } from 'playwright-core';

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
