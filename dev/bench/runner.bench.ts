/*
 * Measures a large runner in three passes over one page: opening it, working in it while some
 * routes are delayed, and adding many test cases at once. The passes depend on their order, as
 * each round of the second leaves one more test case in the runner, and the third relies on that
 * number for what it waits for and where it starts in the tree. Times are the best of several
 * rounds, while the last pass counts requests instead.
 */
import type { Page } from 'playwright-core';
import { openApplication } from '../../e2e/harness/application.ts';
import { addLargeRunner } from '../../e2e/milestones/many-records.fixture.ts';
import { openPlan } from '../../e2e/milestones/runner.fixture.ts';
import type { Service } from '../service/service.ts';
import { addColleagues } from './add-colleagues.ts';
import { type Figure, timed } from './figure.ts';
import { watchWork } from './page-work.ts';
import { watchStandstills } from './standstills.ts';

const rounds = 5;
const addedCount = 100;
const distantMs = 80;

/** How a runner with five thousand test cases opens, is searched and gets more of them, in a large company. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({
    service: { sample: 'large' },
    signedIn: 'seoyeon',
  });
  addLargeRunner(service, 5000);
  addColleagues(service, 'prj_large');
  const visits: { first: number; next: number }[] = [];
  for (let round = 0; round < rounds; round += 1) {
    // With a new page nothing is cached.
    await page.reload();
    await openPlan(page, 'Release', 'Regression');
    // Lets the requests of the plan finish first, so that they don't compete with the runner's.
    await page.waitForLoadState('networkidle');
    const first = await visitRunner(page);
    await page.waitForLoadState('networkidle');
    await page.getByRole('button', { name: 'Back', exact: true }).last().click();
    // The same way in again without a reload, so the page can use what it kept from the first
    // visit.
    visits.push({ first, next: await visitRunner(page) });
  }

  const distant = await measureDistant(page, service);
  const exchange = await addTestCases(page, service);
  await stop();

  // The least of the rounds, taken for each kind of visit on its own: visits of 700 and 90 ms and
  // of 650 and 110 ms give 650 and 90.
  const best = (name: 'first' | 'next') => Math.min(...visits.map((visit) => visit[name]));
  return [
    { name: 'First rows of a runner with 5,000 records', value: best('first'), limit: 1000, unit: 'ms' },
    { name: 'First rows when visited before', value: best('next'), limit: 200, unit: 'ms' },
    ...distant,
    { name: `Writes to add ${addedCount} test cases`, value: exchange.writes, limit: addedCount, unit: '' },
    { name: 'Most reads of one page of records after them', value: exchange.reads, limit: 1, unit: '' },
  ];
}

/** With a service whose replies take a while: a search of all records, and one more test case. */
async function measureDistant(page: Page, { control }: Service): Promise<Figure[]> {
  // Each call answers a function that ends its delay; all of them are called after the rounds, so
  // that the adding that follows isn't slowed.
  const near = [
    'GET /api/milestone-testcase-records',
    'POST /api/milestone-testcase-records',
    'GET /api/testcases/editor-snapshot',
  ].map((route) => control.delay(route, distantMs));
  // Counts only the work of the page's thread, so the delayed replies don't lengthen the figures
  // for opening, tick, members and letter. Search and closing use timed instead, as there the wait
  // for the service is part of what the user sees.
  const work = await watchWork(page);
  // Infinity gives way to the first time noted, whatever it is.
  const times = {
    search: Infinity,
    key: Infinity,
    opening: Infinity,
    tick: Infinity,
    closing: Infinity,
    members: Infinity,
    letter: Infinity,
  };
  const note = (name: keyof typeof times, time: number) => {
    times[name] = Math.min(times[name], time);
  };
  const dialog = page.getByRole('dialog');
  for (let round = 0; round < rounds; round += 1) {
    // With a new page nothing is cached.
    await page.reload();
    await openPlan(page, 'Release', 'Regression', 'Everything');
    const search = page.getByPlaceholder('Search by ID');
    const found = (count: string) => page.getByText(`${count} found`).waitFor();
    await search.focus();
    await page.waitForLoadState('networkidle');
    // The wait is set going before the text goes in and awaited after it, so that the matches
    // can't appear unobserved.
    const whole = timed(() => found('1,000'));
    await page.keyboard.insertText('TC004');
    note('search', await whole);
    // The handle leaves the array in the page, where the timer keeps adding gaps. Its values are
    // copied out only when jsonValue is called, after the key has been answered.
    const standstills = await page.evaluateHandle(watchStandstills);
    await page.keyboard.press('1');
    // A section's rows follow two of its own.
    await page.locator('[role="table"][aria-rowcount="110"]').waitFor();
    // The timer is due every 5 ms, so a longer gap shows how long the thread was busy. Gaps of 5,
    // 6 and 42 ms give 42 for this round, and the smallest such number of all rounds is kept.
    note('key', Math.max(...(await standstills.jsonValue())));

    // Focused beforehand, so that the measured part holds only the key that opens the dialog and
    // the wait for its first row.
    await page.getByRole('button', { name: 'Select test cases' }).focus();
    const row = dialog.getByRole('tree', { name: 'Test Cases' }).getByRole('treeitem').first();
    note(
      'opening',
      await work(async () => {
        await page.keyboard.press('Enter');
        await row.waitFor();
      }),
    );
    await row.focus();
    // In round 0 the last row itself is ticked, in round 2 the one two rows above it.
    await page.keyboard.press('End');
    // Each round has put the last one into the runner.
    for (let step = 0; step < round; step += 1) await page.keyboard.press('ArrowUp');
    note(
      'tick',
      await work(async () => {
        await page.keyboard.press('Space');
        await dialog.getByText('1 added').waitFor();
      }),
    );
    await dialog.getByRole('button', { name: 'Save selection' }).focus();
    // Begins to wait before the key is pressed, so that the closing can't be over before anyone
    // looks. It includes the delayed reply to the write, if the dialog waits for it.
    const closed = timed(() => dialog.waitFor({ state: 'hidden' }));
    await page.keyboard.press('Enter');
    note('closing', await closed);

    const members = page.getByRole('option');
    note(
      'members',
      await work(async () => {
        await page.getByRole('combobox', { name: 'Runner assignee' }).click();
        await members.first().waitFor();
      }),
    );
    // Goes to the list of members that the step before has left open.
    note('letter', await work(() => page.keyboard.press('c')));
  }
  for (const end of near) end();
  const figure = (name: string, value: number, limit: number) => ({ name, value, limit, unit: 'ms' });
  return [
    // The replies alone take more than a second.
    figure('All matches of a search in 5,000 records, with a distant service', times.search, 2500),
    figure('Longest standstill after a key in it', times.key, 50),
    figure('Opening the choice among 10,000 test cases', times.opening, 200),
    figure('Ticking one of them', times.tick, 50),
    figure('Saving that, until the dialog has closed', times.closing, 500),
    figure('Opening the choice of an assignee among 500 members', times.members, 200),
    figure('A letter in it', times.letter, 50),
  ];
}

/** Ticks the last test cases of the project, which the runner doesn't have yet, and counts what is sent. */
async function addTestCases(page: Page, { control }: Service) {
  await page.getByRole('button', { name: 'Select test cases' }).click();
  const dialog = page.getByRole('dialog');
  // The 5,000 of the start and one from each of the 5 rounds of measureDistant make "5,005
  // selected". Waiting for it ensures that the dialog knows what the runner holds before rows are
  // ticked.
  await dialog.getByText(`${(5000 + rounds).toLocaleString('en')} selected`).waitFor();
  await dialog.getByRole('tree', { name: 'Test Cases' }).getByRole('treeitem').first().focus();
  await page.keyboard.press('End');
  // The last 5 test cases were added by measureDistant, and Space on one of those would take it
  // out again instead of adding one.
  for (let step = 0; step < rounds; step += 1) await page.keyboard.press('ArrowUp');
  for (let count = 0; count < addedCount; ) {
    // Only rows with a test case id are ticked and counted. Other rows of the tree are stepped
    // over, so the loop may take more than 100 steps up.
    if (await page.evaluate(() => document.activeElement?.matches('[data-testcase-id]'))) {
      await page.keyboard.press('Space');
      count += 1;
    }
    await page.keyboard.press('ArrowUp');
  }
  await dialog.getByText(`${addedCount} added`).waitFor();

  // Marked after the ticking, so that only requests from the saving onwards are counted.
  const before = control.requests().length;
  await dialog.getByRole('button', { name: 'Save selection' }).click();
  await dialog.waitFor({ state: 'hidden' });
  // The reads that follow the writes may still be under way when the dialog has closed.
  await page.waitForLoadState('networkidle');
  const sent = control.requests().slice(before);
  const ofRecords = sent.filter(({ path }) => path === '/api/milestone-testcase-records');
  // Requests for the same page of records share their query. Queries A, A and B form groups of 2
  // and 1, so the figure is 2: one page was read twice.
  const reads = Map.groupBy(
    ofRecords.filter(({ method }) => method === 'GET'),
    ({ query }) => JSON.stringify(query),
  );
  return {
    writes: sent.filter(({ method }) => method !== 'GET').length,
    reads: Math.max(...[...reads.values()].map((requests) => requests.length)),
  };
}

/**
 * Runs wholly in the page, so that the time holds no messages between the automation and the
 * browser. The clock starts only once the button is there, and stops one frame after the first
 * record is in the table, when it has had the chance to be drawn.
 */
const visitRunner = (page: Page) =>
  page.evaluate(async () => {
    const frame = () => new Promise(requestAnimationFrame);
    const find = () =>
      [...document.querySelectorAll('button')].find((button) => button.textContent === 'Everything');
    while (!find()) await frame();
    const start = performance.now();
    find()?.click();
    while (!document.querySelector('.vostrel-runner-overview__table [data-record]')) await frame();
    await frame();
    return performance.now() - start;
  });
