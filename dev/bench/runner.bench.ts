import type { Page } from 'playwright-core';
import { openApplication } from '../../e2e/harness/application.ts';
import { addLargeRunner } from '../../e2e/milestones/many-records.fixture.ts';
import { openPlan } from '../../e2e/milestones/runner.fixture.ts';
import type { Service } from '../service/service.ts';
import type { Figure } from './figure.ts';

const rounds = 5;
const addedCount = 100;

/** How a runner with five thousand test cases opens, and what it costs to add a hundred. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({
    service: { sample: 'large' },
    signedIn: 'seoyeon',
  });
  addLargeRunner(service, 5000);
  const visits: { first: number; next: number }[] = [];
  for (let round = 0; round < rounds; round += 1) {
    // With a new page nothing is cached.
    await page.reload();
    await openPlan(page, 'Release', 'Regression');
    await page.waitForLoadState('networkidle');
    const first = await visitRunner(page);
    await page.waitForLoadState('networkidle');
    await page.getByRole('button', { name: 'Back', exact: true }).last().click();
    visits.push({ first, next: await visitRunner(page) });
  }

  const exchange = await addTestCases(page, service);
  await stop();

  const best = (name: 'first' | 'next') => Math.min(...visits.map((visit) => visit[name]));
  return [
    { name: 'First rows of a runner with 5,000 records', value: best('first'), limit: 1000, unit: 'ms' },
    { name: 'First rows when visited before', value: best('next'), limit: 200, unit: 'ms' },
    { name: `Writes to add ${addedCount} test cases`, value: exchange.writes, limit: addedCount, unit: '' },
    { name: 'Most reads of one page of records after them', value: exchange.reads, limit: 1, unit: '' },
  ];
}

/** Ticks the last test cases of the project, which the runner doesn't have yet, and counts what is sent. */
async function addTestCases(page: Page, { control }: Service) {
  await page.getByRole('button', { name: 'Select test cases' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByText('5,000 selected').waitFor();
  await dialog.getByRole('tree', { name: 'Test Cases' }).getByRole('treeitem').first().focus();
  await page.keyboard.press('End');
  for (let count = 0; count < addedCount; ) {
    if (await page.evaluate(() => document.activeElement?.matches('[data-testcase-id]'))) {
      await page.keyboard.press('Space');
      count += 1;
    }
    await page.keyboard.press('ArrowUp');
  }
  await dialog.getByText(`${addedCount} added`).waitFor();

  const before = control.requests().length;
  await dialog.getByRole('button', { name: 'Save selection' }).click();
  await dialog.waitFor({ state: 'hidden' });
  await page.waitForLoadState('networkidle');
  const sent = control.requests().slice(before);
  const ofRecords = sent.filter(({ path }) => path === '/api/milestone-testcase-records');
  const reads = Map.groupBy(
    ofRecords.filter(({ method }) => method === 'GET'),
    ({ query }) => JSON.stringify(query),
  );
  return {
    writes: sent.filter(({ method }) => method !== 'GET').length,
    reads: Math.max(...[...reads.values()].map((requests) => requests.length)),
  };
}

const visitRunner = (page: Page) =>
  page.evaluate(async () => {
    const frame = () => new Promise(requestAnimationFrame);
    const find = () =>
      [...document.querySelectorAll('button')].find((button) => button.textContent === 'Everything');
    while (!find()) await frame();
    const start = performance.now();
    find()?.click();
    while (!document.querySelector('.vostrel-runner-overview__table tbody tr')) await frame();
    await frame();
    return performance.now() - start;
  });
