import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Service } from '../../dev/service/service.ts';
import { shellOf } from '../desktop/shell.fixture.ts';

/** The tree of the sample's test cases as a user works in it, and the order that the service has stored. */
export async function openTree(page: Page, { control }: Service) {
  const { records } = control;
  const { tab, button } = shellOf(page);
  const tree = page.getByRole('tree', { name: 'Test Cases' });
  const rows = tree.locator('[data-testcase-id]');
  const row = (title: string) => rows.filter({ hasText: title });
  await tab('Test cases').click();
  await rows.first().waitFor();

  async function grab(title: string): Promise<void> {
    await row(title).hover();
    await row(title).getByRole('button', { name: 'Drag to reorder' }).hover();
    await page.mouse.down();
  }

  /**
   * Drags a test case by its handle to the lower edge until the list has scrolled to the other one, and over that
   * until the tree tells the wanted place. Answers its number in that section.
   */
  async function dragOnto(title: string, target: string, wanted: string): Promise<number> {
    await grab(title);
    const { x, height } = await page.evaluate(() => ({ x: innerWidth / 2, height: innerHeight }));
    const topOf = async (wanted: Locator) => (await wanted.count()) && ((await wanted.boundingBox())?.y ?? 0);
    const isInSight = async () => (await topOf(row(target))) > 0 && (await topOf(row(target))) < height - 200;
    for (let step = 0; !(await isInSight()); step += 1) await page.mouse.move(x, height - 20 - (step % 2));
    await page.mouse.move(x, height / 2);
    const told = page.getByRole('status').getByText(wanted);
    for (let y = await topOf(row(target)); !(await told.count()); y += 8) await page.mouse.move(x, y);
    return Number(/\((\d+)\)/.exec(await told.innerText())?.[1]);
  }

  return {
    rows,
    row,
    section: (title: string) => tree.locator('[data-testcase-section-id]').filter({ hasText: title }),
    grab,
    dragOnto,
    /** What has the focus, by its name or its text; nothing while only the page as a whole has it. */
    focused: () =>
      page.evaluate(() => {
        const { activeElement, body } = document;
        return activeElement === body ? '' : activeElement?.ariaLabel || activeElement?.textContent || '';
      }),
    /** At the pace of quick fingers. */
    async press(...keys: string[]) {
      for (const key of keys) await page.keyboard.press(key, { delay: 30 });
    },
    /** Reads the message of a refused request and closes it. */
    async dismissFailure() {
      await button('Got it').click();
      await button('Got it').waitFor({ state: 'hidden' });
    },
    shown: () => rows.evaluateAll((all) => all.map((row) => row.querySelector('a')?.textContent ?? '')),
    /** Gives a test case another title, as a colleague does. */
    async changeElsewhere(former: string, title: string) {
      const { id, projectId, updatedAt } = records.testCases.where({ title: former }).first() ?? {};
      const change = { projectId, title, expectedUpdatedAt: updatedAt };
      expect((await control.as('haruto', 'PATCH', `/api/testcases/${id}`, change)).status).toBe(200);
    },
    stored(sectionTitle: string) {
      const section = records.testCaseSections.where({ title: sectionTitle }).first();
      const testCases = records.testCases.where({ testCaseSectionId: section?.id ?? '' }).all();
      return testCases.sort((a, b) => a.displayOrder - b.displayOrder).map(({ title }) => title);
    },
  };
}

/** Presses Enter as an input method passes it on while it still composes: it ends the syllable and does no more. */
export async function endComposition(page: Page, syllable: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const end = syllable.length;
  await session.send('Input.imeSetComposition', { text: syllable, selectionStart: end, selectionEnd: end });
  const enter = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 229 };
  await session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...enter });
  await session.send('Input.insertText', { text: syllable });
  await session.send('Input.dispatchKeyEvent', { type: 'keyUp', ...enter, windowsVirtualKeyCode: 13 });
  await session.detach();
}

/** Lets the page compute this many times slower, as on an old or busy machine. */
export async function slowDown(page: Page, rate: number): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate });
}
