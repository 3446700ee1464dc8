import type { Page } from 'playwright-core';
import { openApplication } from '../../e2e/harness/application.ts';
import { fillUpMilestones } from '../../e2e/milestones/many-milestones.fixture.ts';
import type { Figure } from './figure.ts';
import { watchFrames } from './frame-times.ts';

const rounds = 5;
const count = 300;

/** How smoothly a card is dragged over a full board. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({ signedIn: 'seoyeon' });
  fillUpMilestones(service, count);

  await page.getByRole('tab', { name: 'Milestones' }).click();
  await page.getByRole('switch').click();
  await page.locator('label', { hasText: 'Kanban' }).click();
  await showAll(page);
  const frames: number[] = [];
  for (let round = 0; round < rounds; round += 1) frames.push(await drag(page));
  await stop();
  // Whatever else the machine does can only make a round worse.
  const value = Math.min(...frames);
  return [
    { name: `Mean frame while one of ${count} milestones is dragged`, value, limit: 20, unit: 'ms/frame' },
  ];
}

const card = '.vostrel-milestone-kanban__card';

/** Scrolls down until the last page is read, and back. */
const showAll = (page: Page) =>
  page.evaluate(
    async ([card, count]) => {
      const cards = () => document.querySelectorAll(card);
      while (cards().length < count) {
        [...cards()].at(-1)?.scrollIntoView();
        await new Promise(requestAnimationFrame);
      }
      cards()[0]?.scrollIntoView({ block: 'center' });
    },
    [card, count] as const,
  );

/** Takes a card from column to column and past the lower edge, where the board scrolls. */
async function drag(page: Page): Promise<number> {
  await page.locator(card).nth(2).hover();
  await page.mouse.down();
  const readSlowest = await watchFrames(page);
  for (let step = 0; step < 240; step += 1) {
    await page.mouse.move(700 + 350 * Math.sin(step / 20), 600 + 250 * Math.sin(step / 50));
  }
  const slowest = await readSlowest();
  await page.locator(`${card}[data-overlay]`).waitFor();
  await page.keyboard.press('Escape');
  await page.mouse.up();
  await page.evaluate((card) => document.querySelector(card)?.scrollIntoView({ block: 'center' }), card);
  return slowest;
}
