import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';

/** The main window as a user finds their way in it. */
export function workspaceOf(page: Page) {
  const projects = page.getByRole('navigation', { name: 'Select a project' });
  return {
    projects,
    project: (name: string) => projects.getByRole('button', { name }),
    tab: (name: string) => page.getByRole('tab', { name }),
    button: (name: string) => page.getByRole('button', { name, exact: true }),
    /** Waits until the header names this project, or the project and the selected tab. */
    isAt: (project: string, tab?: string) =>
      vi.waitFor(async () => {
        expect(await page.locator('.vostrel-shell-project__title').innerText()).toBe(project);
        if (tab) expect(await page.getByRole('tab', { selected: true }).innerText()).toBe(tab);
      }, 10_000),
  };
}
