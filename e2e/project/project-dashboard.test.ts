import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

test('a milestone is drawn across the days of the calendar', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  await shellOf(page).tab('Home').click();
  // Far from the sample's milestones, whose bars lie over their days.
  for (let month = 0; month < 4; month += 1) await page.getByRole('button', { name: 'Next month' }).click();
  const days = page.locator('[data-day]');
  await days.nth(17).hover();
  await page.mouse.down();
  await days.nth(15).hover();
  await page.mouse.up();
  await page.getByLabel('Milestone name').fill('Dry run');
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await page.getByRole('button', { name: /^Dry run · Pending/ }).waitFor();

  const [startDate, endDate] = [
    await days.nth(15).getAttribute('data-day'),
    await days.nth(17).getAttribute('data-day'),
  ];
  const drawn = service.control.records.milestones.where({ title: 'Dry run' }).first();
  expect(drawn).toMatchObject({ startDate, endDate });

  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  await days.nth(15).focus();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  expect(await page.getByLabel('Start date').inputValue()).toBe(await days.nth(16).getAttribute('data-day'));
});
