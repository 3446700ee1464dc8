import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { expectQuestions, readFailure, shellOf } from '../desktop/shell.fixture.ts';
import { returnLater } from '../harness/return-later.ts';
import { startApplication } from '../harness/start-application.ts';
import { changeElsewhere } from './testcase-editor.fixture.ts';

const analysis = 'POST /api/projects/:id/ai-testcase-analysis';
const apply = `${analysis}/map-scenes/apply`;

async function openAnalysis(page: Page): Promise<void> {
  await shellOf(page).tab('Test cases').click();
  await shellOf(page).button('AI analysis').click();
  await page.getByText('21 of 21 selected').waitFor();
}

test('steps are linked with the proposed designs that were chosen, once that is confirmed', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button, tab } = shellOf(page);
  await openAnalysis(page);
  const allTestCases = page.getByRole('region', { name: 'Test cases' }).getByLabel('Select all');
  await allTestCases.uncheck();
  await button('Start analysis').click();
  await page.getByText('Select at least one test case.').waitFor();
  await allTestCases.check();
  await allTestCases.press('Enter');
  await page.getByText('21 of 21 selected').waitFor();
  expect(control.requests(analysis)).toEqual([]);
  await button('Departures').press('Enter');
  await page.getByText('20 of 21 selected').waitFor();

  const answered = Promise.withResolvers<void>();
  control.delay(analysis, answered.promise);
  await button('Start analysis').dblclick();
  await page.getByText('Analyzing how test steps match the designs.').waitFor();
  const waysOut = {
    'another tab': () => tab('Milestones').click(),
    'a step back': () => page.keyboard.press('Alt+ArrowLeft'),
  };
  await expectQuestions(page, waysOut);
  answered.resolve();
  await page.getByText('Designs: 20').waitFor();
  expect(control.requests(analysis)).toHaveLength(1);
  await expectQuestions(page, {
    ...waysOut,
    'its own way back': () => page.getByRole('main').getByRole('button', { name: 'Back' }).click(),
  });

  const links = () => control.records.testCaseDesigns.where({}).count();
  const known = links();
  await page.getByLabel('Select all suggestions').uncheck();
  await page.getByLabel('Select suggestion', { exact: true }).nth(2).check();
  await page.getByLabel('Select suggestion', { exact: true }).nth(0).press('Space');
  await button('Apply 2 selected').click();
  // What a colleague changes elsewhere doesn't void the answer.
  await changeElsewhere(control, '틀린 인증번호를 다섯 번 입력하면 10분 동안 막힌다', () => ({
    title: 'Theirs',
  }));
  await page.getByRole('dialog').getByRole('button', { name: 'Apply 2 selected' }).dblclick();
  await page.getByText('Added 2 new scene mappings.').waitFor();
  await page.getByText('20 of 21 selected').waitFor();
  expect(control.requests(apply).map(({ status }) => status)).toEqual([409, 200]);
  expect(links()).toBe(known + 2);
  await tab('Milestones').click();
  await page.getByText('2.5 Waiting list').first().waitFor();
});

test('whatever fails, neither what was chosen nor an earlier answer is lost', async () => {
  const { page, service, desktop } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button } = shellOf(page);
  await openAnalysis(page);
  await page.getByRole('region', { name: 'Planning documents' }).getByLabel('Select all').uncheck();
  control.fail(analysis, 429, 'api.error.ai.rateLimited', { times: 1 });
  await button('Start analysis').click();
  expect(await readFailure(page)).toContain('Too many AI requests');
  await page.getByText('0 of 10 selected').waitFor();
  await button('Start analysis').click();
  await page.getByText('Planning documents: 0').waitFor();
  await page.getByLabel('Select suggestion', { exact: true }).first().uncheck();
  const applyButton = page.getByRole('button', { name: /^Apply \d+ selected$/ });
  const count = Number(/\d+/.exec(await applyButton.innerText())?.[0]);
  const chosen = `Apply ${count - 1} selected`;

  // Only a changed step takes its own suggestion with it.
  const links = control.records.testCaseDesigns.where({}).all();
  const isFree = ({ id }: { id: string }) => !links.some(({ stepId }) => stepId === id);
  const step = control.records.testCaseSteps.where({}).all().findLast(isFree);
  const { title = '' } = control.records.testCases.find(step?.testCaseId ?? '') ?? {};
  await changeElsewhere(control, title, (steps) => ({
    steps: steps.map((one) => (one.id === step?.id ? { ...one, title: 'Theirs' } : one)),
  }));
  await applyButton.click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: `Apply ${count} selected` })
    .click();
  await button('Got it').waitFor();
  expect(await readFailure(page)).toContain('no longer selected');
  await button(chosen).waitFor();
  control.fail(analysis, 503, 'api.error.ai.unavailable', { times: 1 });
  await button('Run again').click();
  expect(await readFailure(page)).toContain('The AI service is unavailable.');
  await button(chosen).waitFor();

  const mend = control.fail('GET /api/projects/:id/mapping-snapshot', 413, 'api.error.workspace.capacity');
  const [design] = control.records.designs.where({ title: 'Departures' }).all();
  if (!design) throw new Error('The sample has no such design.');
  control.records.designs.remove(design);
  await returnLater(page);
  await page.getByText('Too many items to display.').waitFor();
  expect(await button(chosen).isVisible()).toBe(false);
  mend();
  await button('Try again').click();
  await button(chosen).waitFor();

  control.expireSessions('seoyeon');
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await desktop.setSystemBrowser({ person: 'seoyeon' });
  await button('Sign in').click();
  await button(chosen).click();
  await page.getByRole('dialog').getByRole('button', { name: chosen }).click();
  // A deleted design takes its own suggestions with it, and keeps back no others.
  await button('Got it').waitFor();
  expect(await readFailure(page)).toContain('no longer selected');
  await button(chosen).waitFor({ state: 'detached' });

  await button('Choose another analysis').click();
  await button('Back to the last result').click();
  await button('Choose another analysis').click();
  await page.getByText('20 of 20 selected').waitFor();
  await page.getByRole('radio', { name: 'Coverage analysis' }).press('ArrowRight');
  await button('Start analysis').click();
  const risk = page.getByRole('progressbar', { name: 'Risk score' });
  await risk.waitFor();
  await page.getByText('Designs: 20').waitFor();
  const badges = page.getByRole('main').locator('.mantine-Badge-root').filter({ visible: true });
  expect(await badges.allInnerTexts()).not.toContain('');

  // What only tells something is left without a question, but was paid for all the same.
  await shellOf(page).tab('Milestones').click();
  await shellOf(page).tab('Test cases').click();
  await button('AI analysis').click();
  await button('Back to the last result').click();
  await risk.waitFor();
  await desktop.quit();
  await expect.poll(() => desktop.openMessageBoxes()).toMatchObject([{ message: 'Unsaved changes' }]);
});
