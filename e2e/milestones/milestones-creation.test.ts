/*
 * Two journeys through the forms of the milestones page while the network or the service lets them
 * down. Requests are made to fail, wait or lose their reply through `service.control`, and the
 * stored records show whether the user's input arrived whole and once.
 */
import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

test('a milestone is written beside a failing network, and no date of it is dropped unsaid', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button, tab } = shellOf(page);
  // Reads the records at each call, so that it can be polled while the form is being stored.
  const stored = () =>
    control.records.milestones.where({ projectId: 'prj_dalmuri', status: 'PENDING' }).all();
  const titles = () => stored().map(({ title }) => title);
  await tab('Milestones').click();
  await button('Add milestone').click();
  const name = page.getByLabel('Milestone name');
  await name.click();
  await page.keyboard.type('The ');
  // The name is typed in three parts, offline, online again and after a failed load, without
  // another click into the field. It only becomes “The spring release” if focus and text survive
  // all of that.
  await page.context().setOffline(true);
  await expect.poll(() => button('Create').isDisabled()).toBe(true);
  await page.keyboard.type('spring ');
  // Fails the project itself and its members. Set up before the network is back, so that the next
  // reading meets the failure; each call returns the function that ends it.
  const restore = ['', '/members'].map((part) => control.fail(`GET /api/projects/:projectId${part}`, 503));
  await page.context().setOffline(false);
  await expect.poll(() => button('Create').isEnabled()).toBe(true);
  // The rights are read anew whenever the window is looked at again.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.getByText('Could not load the project').waitFor();
  await page.keyboard.type('release');
  for (const mend of restore) mend();

  await page.getByLabel('Start date').focus();
  // Typed as month, day and year, this is 30 February, which doesn't exist. The end date gets a
  // month only, so the message is expected twice.
  await page.keyboard.type('02302027');
  await page.getByLabel('End date').focus();
  await page.keyboard.type('05');
  await page.keyboard.press('Enter');
  await expect.poll(() => page.getByText("incomplete or doesn't exist").count()).toBe(2);
  await page.getByLabel('Start date').fill('2027-02-28');
  await page.getByLabel('End date').fill('2027-05-01');

  // What is typed while it is stored belongs to it as well.
  const reply = Promise.withResolvers<void>();
  // Holds back the reply alone: the milestone is already among the records while the form still
  // waits. The caret was put at the end, so what is typed meanwhile extends the name.
  control.holdReply('POST /api/milestones', reply.promise, { times: 1 });
  await name.press('End');
  await page.keyboard.press('Enter');
  await expect.poll(titles).toContain('The spring release');
  await page.keyboard.type(' of all');
  reply.resolve();
  await button('Create').click();
  await page.getByRole('link', { name: 'The spring release of all' }).waitFor();
  expect(stored().find(({ title }) => title.startsWith('The spring'))).toMatchObject({
    ...{ title: 'The spring release of all', startDate: '2027-02-28', endDate: '2027-05-01' },
  });
});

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
  // Saved without a test plan on purpose, to see the required field named.
  await button('Save').click();
  await page.getByText('Check the required fields').waitFor();
  await pick('Test plan', 'Web');
  // The runner is stored though its reply is lost, so the user sees an alert and saves again. That
  // second attempt must not make another one, hence the length of 1 below.
  service.control.loseReply('POST /api/test-runners', { times: 1 });
  await button('Save').click();
  await page.getByRole('dialog').getByRole('alert').waitFor();
  await button('Save').click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  const runners = service.control.records.testRunners.where({ name: 'Night shift' }).all();
  expect(runners).toHaveLength(1);

  await page.getByText('This runner has no test cases yet.').waitFor();
  await page.getByRole('tabpanel').getByRole('button', { name: 'Back' }).click();
  await button('Results: Night shift').click();
  await page.getByLabel('Search test cases').fill('Galaxy');
  await pick('Test case to add', /Galaxy S25/);
  await button('Add test case').click();
  await page.getByRole('cell', { name: /Galaxy S25/ }).waitFor();
  await page.getByText('Test case added to the runner.').waitFor();
  await page.keyboard.press('Escape');
  await page.getByText('Total: 1').waitFor();
});
