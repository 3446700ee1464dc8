/*
 * Measures the tree of test cases in rounds that each begin with a reload: two visits, a search, a
 * drag, and then the work of a few common actions. Visits and keys are timed in the page itself,
 * while the last group counts only the thread's work through watchWork. The steps share one page,
 * so each has to leave it fit for the next. The best round gives each figure, but memory is read
 * once, after all rounds.
 */
import type { Page } from 'playwright-core';
import { openApplication } from '../../e2e/harness/application.ts';
import type { Figure } from './figure.ts';
import { watchFrames } from './frame-times.ts';
import { readPageMemory } from './page-memory.ts';
import { type PageWork, watchWork } from './page-work.ts';

const rounds = 5;
const row = '[role="tree"] [data-testcase-id]';

/** How the tree of test cases answers in a project with ten thousand of them. */
export async function measure(): Promise<Figure[]> {
  const { page, stop } = await openApplication({ service: { sample: 'large' }, signedIn: 'seoyeon' });
  const results: Awaited<ReturnType<typeof measureRound>>[] = [];
  for (let round = 0; round < rounds; round += 1) results.push(await measureRound(page));
  const memory = await readPageMemory(page);
  await stop();
  // Whatever else the machine does can only make a round worse.
  const best = (name: keyof (typeof results)[number]) => Math.min(...results.map((result) => result[name]));
  return [
    { name: 'First rows of 10,000 test cases', value: best('firstVisit'), limit: 1000, unit: 'ms' },
    { name: 'First rows when visited before', value: best('nextVisit'), limit: 200, unit: 'ms' },
    {
      name: 'Slowest key in the search box until the tree answers',
      value: best('key'),
      limit: 50,
      unit: 'ms',
    },
    {
      name: 'Mean frame in the slowest half second of a drag',
      value: best('frame'),
      limit: 20,
      unit: 'ms/frame',
    },
    { name: 'Work of opening the list', value: best('opening'), limit: 200, unit: 'ms' },
    { name: 'Work of a key that moves in the list', value: best('move'), limit: 50, unit: 'ms' },
    { name: 'Work of opening the form of a test case', value: best('form'), limit: 200, unit: 'ms' },
    { name: 'Work of the first letter in it', value: best('letter'), limit: 50, unit: 'ms' },
    { name: 'Memory of the page', value: memory, limit: 300, unit: 'MB' },
  ];
}

async function measureRound(page: Page) {
  // With a new page nothing is cached.
  await page.reload();
  const openTab = async (name: string) => page.getByRole('tab', { name }).click();
  await openTab('Home');
  await page.waitForLoadState('networkidle');
  const firstVisit = await visitTree(page);
  await openTab('Home');
  const nextVisit = await visitTree(page);
  const key = await search(page);
  // The drag comes before measureWork, as the parts of the object are evaluated in their order. It
  // needs the tree still on screen, which measureWork leaves.
  return { firstVisit, nextVisit, key, frame: await drag(page), ...(await measureWork(page)) };
}

/** How long the window stands still for what is done in a list of this length most often. */
async function measureWork(page: Page) {
  const work = await watchWork(page);
  const openTab = async (name: string) => page.getByRole('tab', { name }).click();
  // Leaves the tree first, so that opening the list is work again, and waits for open requests so
  // that their replies don't count in it.
  await openTab('Home');
  await page.waitForLoadState('networkidle');
  const opening = await work(async () => {
    await openTab('Test cases');
    await page.locator(row).first().waitFor();
  });
  // The key that follows goes to whatever has focus, so a row must have it. Focusing stays outside
  // the measured part.
  await page.locator(row).first().focus();
  const move = await work(() => page.keyboard.press('PageDown'));
  await page.locator(`${row} a`).first().click();
  const form = await openForm(page, work);
  return { opening, move, form, letter: await work(() => page.keyboard.press('a')) };
}

/**
 * Done only once a field of the form has focus, since the letter typed next is meant for that
 * field.
 */
const openForm = (page: Page, work: PageWork) =>
  work(async () => {
    await page.getByRole('button', { name: 'Edit', exact: true }).click();
    await page.locator('.vostrel-testcase-editor input:focus').waitFor();
  });

const visitTree = (page: Page) =>
  page.evaluate(async (row) => {
    const frame = () => new Promise(requestAnimationFrame);
    const tab = [...document.querySelectorAll('[role="tab"]')].find(
      (tab) => tab.textContent === 'Test cases',
    );
    const start = performance.now();
    (tab as HTMLElement).click();
    // Looks once per frame, so the answer is exact to about a frame. The one more after it lets
    // the rows be drawn.
    while (!document.querySelector(row)) await frame();
    await frame();
    return performance.now() - start;
  }, row);

/** The longest time from a key until the tree shows what it left. */
async function search(page: Page): Promise<number> {
  await page.getByPlaceholder('Search test cases').focus();
  let slowest = 0;
  // Typing 1234 and taking it back narrows the tree and widens it again. Each key must change the
  // visible count, as the wait for it ends only then.
  for (const key of ['1', '2', '3', '4', 'Backspace', 'Backspace', 'Backspace', 'Backspace']) {
    const answer = await page.evaluateHandle(() => {
      const readCount = () => document.querySelector('.vostrel-testcase-tree__visible-count')?.textContent;
      const before = readCount();
      const frame = () => new Promise(requestAnimationFrame);
      const time = new Promise<number>((resolve) => {
        // Measures from the event's own time stamp, which runs on the same clock as
        // performance.now, so any delay before the listener ran is included.
        const wait = async ({ timeStamp }: KeyboardEvent) => {
          while (readCount() === before) await frame();
          resolve(performance.now() - timeStamp);
        };
        // In the capture phase the listener on the window runs before those of the page's
        // elements, and once keeps it from answering the next key.
        addEventListener('keydown', wait, { capture: true, once: true });
      });
      // Wrapped in an object, because a bare promise would be awaited by evaluateHandle, and that
      // would wait for a key that is pressed only after it returns.
      return { time };
    });
    await page.keyboard.press(key);
    slowest = Math.max(slowest, await answer.evaluate(({ time }) => time));
  }
  return slowest;
}

/** Moves a test case up and down over the tree, also past its edges where it scrolls. */
async function drag(page: Page): Promise<number> {
  const dragged = page.locator(row).nth(3);
  await dragged.hover();
  await dragged.getByRole('button', { name: 'Drag to reorder' }).hover();
  await page.mouse.down();
  // Starts after the button is down, so that the frames before the drag aren't among those
  // watched.
  const readSlowest = await watchFrames(page);
  const height = await page.evaluate(() => innerHeight);
  for (let step = 0; step < 240; step += 1) {
    // Sways between 0.2 and 1.0 of the window's height, so the pointer reaches the lower edge. In
    // a window 800 high it starts at 480, is near 800 at step 47 and near 160 at step 141.
    await page.mouse.move(700 + (step % 20), height * (0.6 + 0.4 * Math.sin(step / 30)));
  }
  const slowest = await readSlowest();
  // The card is waited for as a sign that a test case was really being dragged; otherwise the
  // frames would tell nothing.
  await page.locator('.vostrel-testcase-tree__card').waitFor();
  // Escape comes before the button is released, so that the drag is given up instead of ending in
  // a drop that changes the order.
  await page.keyboard.press('Escape');
  await page.mouse.up();
  return slowest;
}
