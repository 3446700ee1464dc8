/*
 * Goes back and forth between Milestones and each tab of the table below, and takes the time in
 * the page from the click until the content is visible. A tab is judged by its best repeated
 * visit, and the figure is that of the slowest tab.
 */
import type { Page } from 'playwright-core';
import { openApplication } from '../../e2e/harness/application.ts';
import type { Figure } from './figure.ts';

const rounds = 5;
/** The tabs that show something, each with what the user waits for. */
const contents = {
  Home: '[data-day]',
  'Test cases': '[role="tree"] [data-testcase-id]',
  Settings: '.vostrel-desktop-settings__section',
};

/** How soon a tab that was visited before shows its content again. */
export async function measure(): Promise<Figure[]> {
  const { page, stop } = await openApplication({ signedIn: 'seoyeon' });
  await page.getByRole('tab', { name: 'Home' }).waitFor();
  let slowest = 0;
  for (const [tab, content] of Object.entries(contents)) {
    const times: number[] = [];
    // One visit more than there are rounds: of the 6 times, slice(1) drops the first, in which the
    // tab may still have to load.
    for (let round = 0; round <= rounds; round += 1) {
      await page.getByRole('tab', { name: 'Milestones' }).click();
      await page.waitForLoadState('networkidle');
      times.push(await visit(page, tab, content));
    }
    // Tabs whose best times are 40, 65 and 30 ms give 65.
    slowest = Math.max(slowest, Math.min(...times.slice(1)));
  }
  await stop();
  return [{ name: 'Content of a tab visited before', value: slowest, limit: 100, unit: 'ms' }];
}

const visit = (page: Page, tab: string, content: string) =>
  page.evaluate(
    async ([name, content]) => {
      const frame = () => new Promise(requestAnimationFrame);
      const tabs = [...document.querySelectorAll<HTMLElement>('[role="tab"]')];
      const start = performance.now();
      tabs.find((tab) => tab.textContent === name)?.click();
      // Being in the document isn't enough, as content may be there but hidden; it must also be
      // visible.
      while (!document.querySelector(content)?.checkVisibility()) await frame();
      await frame();
      return performance.now() - start;
    },
    [tab, content] as const,
  );
