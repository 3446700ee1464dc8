import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

test('a runner is made from the milestones page and gets its test cases beside its results', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { button, tab } = shellOf(page);
  const pick = async (field: string, option: string | RegExp) => {
    await page.getByRole('combobox', { name: field }).click();
    await page.getByRole('option', { name: option }).click();
  };
  await tab('Milestones').click();
  await button('New runner').click();
  await page.getByLabel('Name').fill('Night shift');
  await pick('Milestone', /^2\.4/);
  await button('Save').click();
  await page.getByText('Check the required fields').waitFor();
  await pick('Test plan', 'Web');
  service.control.loseReply('POST /api/test-runners', { times: 1 });
  await button('Save').click();
  await page.getByRole('dialog').getByRole('alert').waitFor();
  await button('Save').click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  const runners = service.control.records.testRunners.where({ name: 'Night shift' }).all();
  expect(runners).toHaveLength(1);

  await page.getByText(/^2\.4/).click();
  await button('Web').click();
  await button('Results').click();
  await page.getByLabel('Search test cases').fill('Galaxy');
  await pick('Test case to add', /Galaxy S25/);
  await button('Add test case').click();
  await page.getByRole('cell', { name: /Galaxy S25/ }).waitFor();
  await page.getByText('Test case added to the runner.').waitFor();
  await page.keyboard.press('Escape');
  await page.getByText('Total: 1').waitFor();
});
