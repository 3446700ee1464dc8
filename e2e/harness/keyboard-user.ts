import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';

/** Uses a page by keyboard alone, and takes in what a screen reader would say. */
export async function keyboardUser(page: Page) {
  await page.evaluate(noteWhatIsRead);

  /** The role and name of what has the focus, as in `button "Save"`; empty while the focus is nowhere. */
  async function place(): Promise<string> {
    if (await page.evaluate(() => [null, document.body].includes(document.activeElement as HTMLElement)))
      return '';
    const [first = ''] = (await page.locator(':focus').ariaSnapshot()).split('\n');
    // A name with a colon is quoted as a whole.
    return first.replace(/^- '?/, '').replace(/'?:$/, '');
  }

  /** Menus and dialogs that open take the focus twice, as they show and once they have been drawn. */
  const settle = () =>
    page.evaluate(async () => {
      // A window that has nothing to draw is never idle.
      await new Promise((resolve) => requestIdleCallback(resolve, { timeout: 1000 }));
      await new Promise((resolve) => setTimeout(resolve));
    });

  return {
    place,

    /** Waits until the focus is at a control like this. */
    isAt: (wanted: RegExp) => vi.waitFor(async () => expect(await place()).toMatch(wanted)),

    /** Waits until an opened menu takes the keys. */
    async isInMenu(): Promise<void> {
      await page.getByRole('menu').locator(':focus').waitFor({ state: 'attached' });
      await settle();
    },

    /** Goes on with Tab until a control like this has the focus, and answers how many presses that took. */
    async tabTo(wanted: RegExp, key: 'Tab' | 'Shift+Tab' = 'Tab'): Promise<number> {
      const passed: string[] = [];
      while (passed.length < 60) {
        await page.keyboard.press(key);
        passed.push(await place());
        if (!wanted.test(passed.at(-1) ?? '')) continue;
        await settle();
        if (wanted.test(await place())) return passed.length;
      }
      throw new Error(`No ${wanted} on the way:\n${passed.join('\n')}`);
    },

    /** Opens the list of the field that has the focus, goes to this option and takes it. */
    async choose(option: string | RegExp): Promise<void> {
      await page.keyboard.press('ArrowDown');
      const wanted = page.getByRole('option', { name: option });
      await wanted.waitFor();
      // A list that has just opened may still count from another option.
      while (!(await wanted.getAttribute('data-combobox-selected'))) await page.keyboard.press('ArrowDown');
      await page.keyboard.press('Enter');
    },

    async press(...keys: string[]): Promise<void> {
      for (const key of keys) await page.keyboard.press(key);
    },

    /** Waits until this has been read out, and answers everything that was read since the last call. */
    async hears(wanted: RegExp): Promise<string[]> {
      await vi.waitFor(async () =>
        expect(await page.evaluate(() => window.readOut ?? [])).toContainEqual(expect.stringMatching(wanted)),
      );
      return page.evaluate(() => window.readOut?.splice(0) ?? []);
    },
  };
}

declare global {
  interface Window {
    readOut?: string[];
  }
}

/** Screen readers say what changes within a live region that stood there before, and alerts as they appear. */
function noteWhatIsRead(): void {
  const readOut: string[] = [];
  window.readOut = readOut;
  const regions =
    '[aria-live="polite"], [aria-live="assertive"], [role="status"], [role="alert"], [role="log"]';
  const elementOf = (node: Node) => (node instanceof Element ? node : node.parentElement);
  const textOf = (node: Node) => (node.textContent ?? '').replace(/\s+/g, ' ').trim();

  new MutationObserver((changes) => {
    const said = new Set<Node>();
    for (const { target, addedNodes } of changes) {
      const region = elementOf(target)?.closest(regions);
      const isWhole =
        region?.getAttribute('aria-atomic') === 'true' ||
        (region?.matches('[role="status"], [role="alert"]') &&
          region.getAttribute('aria-atomic') !== 'false');
      if (region) for (const node of isWhole ? [region] : addedNodes) said.add(node);
      else
        for (const node of addedNodes)
          if (node instanceof Element)
            for (const alert of [node, ...node.querySelectorAll('*')])
              if (alert.matches('[role="alert"]')) said.add(alert);
    }
    for (const node of said) {
      const text = textOf(node);
      if (text && node.isConnected && !elementOf(node)?.closest('[aria-hidden="true"]')) readOut.push(text);
    }
  }).observe(document.body, { subtree: true, childList: true, characterData: true });
}
