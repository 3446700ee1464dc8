import type { Page } from 'playwright-core';

/** The user comes back to the window after more than a minute, when it reads what colleagues have changed. */
export async function returnLater(page: Page): Promise<void> {
  await page.evaluate(() => {
    const { now } = Date;
    Date.now = () => now() + 61_000;
    dispatchEvent(new Event('focus'));
  });
}
