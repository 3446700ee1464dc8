/*
 * Searches a runner of 250 test cases, more than one page of records holds, and checks that
 * matches are found wherever they lie. The tests hold back or fail the reading route while the
 * search runs, then compare the page with what was stored or requested meanwhile.
 */
import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';
import { addLargeRunner } from './many-records.fixture.ts';
import { openPlan } from './runner.fixture.ts';

const reading = 'GET /api/milestone-testcase-records';

test('a search covers all pages of a runner, shows what is saved meanwhile, and stays for who comes back', async () => {
  const { page, service } = await startApplication({ service: { sample: 'large' }, signedIn: 'seoyeon' });
  const { control } = service;
  const { button } = shellOf(page);
  addLargeRunner(service, 250);
  await openPlan(page, 'Release', 'Regression', 'Everything');
  const search = page.getByPlaceholder('Search by ID');
  // The escaped parentheses and the end anchor keep number 1 from matching 21 or 201.
  const status = (number: number) =>
    page.getByRole('button', { name: new RegExp(`^\\w+: .*\\(${number}\\)$`) });
  await status(1).waitFor();

  // The pages are read before the status is stored, and arrive after it.
  const answer = Promise.withResolvers<void>();
  control.holdReply(reading, answer.promise);
  await search.fill('tc00000');
  await page.getByText('Searching 250 test cases').waitFor();
  await status(1).click();
  const dialog = page.getByRole('dialog', { name: 'Change test status' });
  await dialog.getByRole('combobox', { name: 'New status' }).click();
  await page.getByRole('option', { name: 'Passed' }).click();
  await button('Save status').click();
  await dialog.waitFor({ state: 'hidden' });
  answer.resolve();
  // Of the numbers 1 to 250 padded to six digits, TC000001 to TC000009 contain the search text.
  await page.getByText('9 found').waitFor();
  expect(await status(1).innerText()).toBe('Passed');

  const wholeReadings = () => control.requests(reading).filter(({ query }) => query.size === '100').length;
  // Taken after the first search has read the runner in full. The next search and the return from
  // a test case must do without further readings of that size.
  const before = wholeReadings();
  await search.fill('tc0002');
  // TC000200 to TC000250 match, both ends included.
  await page.getByText('51 found').waitFor();
  await page.getByRole('table').evaluate((table) => table.scrollIntoView({ block: 'end' }));
  await page.getByText(/\(250\)$/).click();
  await page.getByRole('heading', { name: 'Step results' }).waitFor();
  await page.getByRole('main').getByRole('button', { name: 'Back' }).press('Enter');
  await page.getByText('51 found').waitFor();
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toMatch(/\(250\)$/);
  expect(wholeReadings()).toBe(before);

  await search.fill('');
  await status(2).waitFor();
  expect(await page.getByRole('button', { name: 'Next' }).count()).toBe(1);
});

test('a search that a failure interrupts says so, and goes on where it was', async () => {
  const { page, service } = await startApplication({ service: { sample: 'large' }, signedIn: 'seoyeon' });
  const { control } = service;
  addLargeRunner(service, 250);
  await openPlan(page, 'Release', 'Regression', 'Everything');
  // The first page must have arrived before the failure is armed, or opening the runner would fail
  // instead of the search.
  await page.getByText('TC000001').waitFor();
  const mend = control.fail(reading, 500);
  await page.getByPlaceholder('Search by ID').fill('tc000250');
  const retry = page.getByRole('main').getByRole('button', { name: 'Reload' });
  await retry.waitFor();
  // An interrupted search has not seen all records, so it must not claim that nothing matches.
  expect(await page.getByText('No results found').count()).toBe(0);
  mend();
  await retry.click();
  await page.getByText('1 found').waitFor();
});
