import type { Locator, Page } from 'playwright-core';

/** Opens the settings of the account, which name who is signed in and offer to sign out. */
export async function openAccount(page: Page): Promise<Locator> {
  await page.getByRole('tab', { name: 'Settings' }).click();
  await page.getByRole('tab', { name: 'Account' }).click();
  return page.getByRole('tabpanel', { name: 'Account' });
}
