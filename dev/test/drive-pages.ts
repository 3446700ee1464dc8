import { type Browser, type BrowserContext, chromium } from 'playwright-core';
import type { RemoteControls } from '../shell/launch.ts';
import { waitLimitMs } from './time-limits.ts';

/** Lets a test act in the pages of a running application as a user does. */
export async function drivePages(
  desktop: RemoteControls,
): Promise<{ browser: Browser; context: BrowserContext }> {
  const address = await desktop.devtoolsAddress();
  const browser = await chromium.connectOverCDP(address, { timeout: waitLimitMs });
  const [context] = browser.contexts();
  if (!context) throw new Error('The browser has no pages to drive');
  context.setDefaultTimeout(waitLimitMs);
  // Playwright would mend the network only as far as this machine has one.
  context.setOffline = desktop.setOffline;
  return { browser, context };
}
