import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from '../milestones/runner.fixture.ts';
import { shellOf } from './shell.fixture.ts';

/** Whether a control's texts are there in full, and nothing that it lies in cuts it. */
const isWhole = (control: Locator) =>
  control.evaluate((element) => {
    const { left, right } = element.getBoundingClientRect();
    const texts = [element, ...element.querySelectorAll('*')];
    if (texts.some(({ scrollWidth, clientWidth }) => clientWidth > 0 && scrollWidth > clientWidth))
      return false;
    for (let around = element.parentElement; around; around = around.parentElement) {
      const box = around.getBoundingClientRect();
      if (getComputedStyle(around).overflowX !== 'visible' && (left < box.left || right > box.right))
        return false;
    }
    return true;
  });

test('in a small window a record lies over its list, and no control is cut', async () => {
  const { page } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    display: { width: 800, height: 700 },
  });
  const { button, tab, openTool } = shellOf(page);
  await openPlan(page, '2.4', 'iOS 회귀 테스트', '결제');
  const quickView = page.getByRole('button', { name: /^Open the right-side details panel/ }).first();
  await quickView.press('Enter');
  await page.getByRole('combobox', { name: '1 · Status' }).waitFor();
  expect(await quickView.isVisible()).toBe(false);
  await page.keyboard.press('Escape');
  await expect.poll(() => quickView.evaluate((row) => row === document.activeElement)).toBe(true);

  await button('Project settings').click();
  await tab('Data management').waitFor();
  expect(await isWhole(tab('Data management'))).toBe(true);
  await openTool('Scenario editor');
  await button('Save immutable version').waitFor();
  expect(await isWhole(button('Save immutable version'))).toBe(true);
  await openTool('Device & SDK check');
  const status = page.getByRole('cell', { name: 'Connected' });
  await status.waitFor();
  expect(await isWhole(status)).toBe(true);
});

test('a title without a blank, such as a web address, makes neither a record nor a run scroll sideways', async () => {
  const { page, service } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
    display: { width: 1100, height: 800 },
  });
  const title = `https://dalmuri.example/${'reservation'.repeat(8)}`;
  const { testCases, testCaseSteps, scenarioVersions } = service.control.records;
  for (const testCase of testCases.where({}).all()) testCases.change(testCase, { title });
  for (const step of testCaseSteps.where({}).all()) testCaseSteps.change(step, { title });
  for (const version of scenarioVersions.where({}).all()) {
    const snapshot = version.sourceTestCaseSnapshot;
    if (!snapshot) continue;
    const steps = snapshot.testCase.steps.map((step) => ({ ...step, title }));
    const testCase = { ...snapshot.testCase, title, steps };
    scenarioVersions.change(version, { sourceTestCaseSnapshot: { ...snapshot, testCase } });
  }
  const scrolledSideways = () =>
    page.evaluate(() =>
      [...document.querySelectorAll('*')]
        .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
        .filter((element) => /auto|scroll/.test(getComputedStyle(element).overflowX))
        .map(({ className }) => className),
    );
  const { button, openTool } = shellOf(page);
  const steps = page.getByRole('heading', { name: 'Step results' });

  await openPlan(page, '2.4', 'Android regression', 'Tonight');
  await button(`Open the right-side details panel for ${title}`).first().click();
  await steps.waitFor();
  expect(await scrolledSideways()).toEqual([]);
  await button('Open full page').click();
  await button('Open full page').waitFor({ state: 'detached' });
  await steps.waitFor();
  expect(await scrolledSideways()).toEqual([]);

  await openTool('Run automation scenarios');
  await page.getByRole('combobox', { name: 'Recent server runs' }).click();
  await page.getByRole('option').first().click();
  await page.getByRole('article').getByRole('list').waitFor();
  expect(await scrolledSideways()).toEqual([]);
});

test('beside the designs a row keeps its height under the pointer, and the heads of a design keep their words', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon', display: { width: 1010, height: 800 } });
  const heightOf = async (element: Locator) => (await element.boundingBox())?.height ?? 0;
  const row = page.getByRole('treeitem', { name: /^TC/ }).first();
  await row.waitFor();
  const height = await heightOf(row);
  await row.getByRole('link').hover();
  await row.getByRole('button', { name: 'Edit' }).waitFor({ state: 'attached' });
  expect(await heightOf(row)).toBe(height);

  const node = page.locator('.react-flow__node').filter({ hasText: 'Departures' });
  await node.getByRole('button', { name: 'View details' }).press('Enter');
  const oneLine = page.getByRole('heading', { name: 'Tags' });
  const head = page.getByRole('heading', { name: 'Linked planning documents' });
  await head.waitFor();
  expect(await heightOf(head)).toBeLessThanOrEqual(2 * (await heightOf(oneLine)));
});
