import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';

/** The main window as a user finds their way in it. */
export function shellOf(page: Page) {
  const projects = page.getByRole('navigation', { name: 'Select a project' });
  return {
    projects,
    project: (name: string) => projects.getByRole('button', { name }),
    tab: (name: string) => page.getByRole('tab', { name }),
    button: (name: string) => page.getByRole('button', { name, exact: true }),
    async openTool(name: string): Promise<void> {
      await page.getByRole('tab', { name: 'Settings' }).click();
      await page.getByRole('tab', { name: 'Devices' }).click();
      await page.getByRole('button', { name: 'Device & app tools' }).click();
      const tools = page.getByRole('dialog');
      await tools.getByRole('button', { name, exact: true }).click();
      await tools.waitFor({ state: 'detached' });
    },
    /** Waits until the header names this project, or the project and the selected tab. */
    isAt: (project: string, tab?: string) =>
      vi.waitFor(async () => {
        expect(await page.locator('.vostrel-shell-project__title').innerText()).toBe(project);
        if (tab) expect(await page.getByRole('tab', { selected: true }).innerText()).toBe(tab);
      }),
  };
}

/** Takes every way out and each time chooses to stay. */
export async function expectQuestions(
  page: Page,
  waysOut: Record<string, () => Promise<unknown>>,
): Promise<void> {
  const question = page.getByRole('dialog', { name: 'Unsaved changes' });
  for (const [name, leave] of Object.entries(waysOut)) {
    await leave();
    await question.waitFor().catch(() => expect.fail(`Nothing was asked: ${name}`));
    await question.getByRole('button', { name: 'Cancel' }).click();
    await question.waitFor({ state: 'hidden' });
  }
}

/** Reads what the dialog of a failed request says and closes it. */
export async function readFailure(page: Page): Promise<string> {
  const dialog = page.getByRole('dialog');
  const text = await dialog.innerText();
  await dialog.getByRole('button', { name: 'Got it' }).click();
  await dialog.waitFor({ state: 'hidden' });
  return text;
}
