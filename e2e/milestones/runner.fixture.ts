import type { Page } from 'playwright-core';

/** The way of a tester to a plan of a milestone in the sample, and to one of its runners. */
export async function openPlan(page: Page, milestone: string, plan: string, runner?: string): Promise<void> {
  await page.getByRole('tab', { name: 'Milestones' }).click();
  await page.getByRole('link', { name: milestone }).click();
  await page.getByRole('button', { name: plan, exact: true }).click();
  if (runner) await page.getByRole('button', { name: runner, exact: true }).click();
}
