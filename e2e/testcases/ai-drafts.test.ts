import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { expectQuestions, readFailure, shellOf } from '../desktop/shell.fixture.ts';
import { returnLater } from '../harness/return-later.ts';
import { startApplication } from '../harness/start-application.ts';

const drafts = 'POST /api/projects/:id/ai-testcase-drafts';
const apply = `${drafts}/apply`;

const notCharged = 'Generation did not finish, so no credits were charged.';

/** Opens the screen and asks for drafts of one design. */
async function describeDrafts(page: Page): Promise<void> {
  const { tab, button } = shellOf(page);
  await tab('Test cases').click();
  await button('Create with AI').click();
  await page.getByRole('combobox', { name: 'AI model' }).click();
  await page.getByRole('option', { name: 'Claude Sonnet' }).click();
  await button('Choose designs').click();
  await page.getByRole('dialog').getByText('List', { exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Departures' }).click();
  await button('Use selection').click();
  await page.getByLabel('What should be tested?').fill('Everything that can go wrong');
  await page.getByText('Estimated 3 credits').waitFor();
}

const titleOf = (page: Page, number: number) => page.getByLabel(`Title of test case ${number}`);

test('drafts arrive while the model writes, and are stored once although the reply is lost', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button } = shellOf(page);
  const known = control.records.testCases.where({}).count();
  await describeDrafts(page);

  const answered = Promise.withResolvers<void>();
  control.stream(drafts, { pause: (line) => (line === 3 ? answered.promise : undefined) });
  await button('Generate test cases').click();
  await page.getByText('AI requests 1 · Responses 1').waitFor();
  await page.getByRole('main').getByRole('button', { name: 'Back' }).click();
  await button('Cancel').click();
  answered.resolve();
  await titleOf(page, 3).fill('The last ferry is full');
  await page.getByLabel('Description', { exact: true }).nth(2).fill('Nobody is left behind');
  expect(control.requests(drafts)).toHaveLength(1);

  await button('Select all drafts').click();
  control.loseReply(apply, { times: 1 });
  await button('Add to project').dblclick();
  await page.getByText('Saved 3 reviewed test cases.').waitFor();
  await page.getByPlaceholder('Search test cases').fill('last ferry');
  await page.getByText('The last ferry is full').first().waitFor();
  expect(control.records.testCases.where({}).count()).toBe(known + 3);
  expect(control.records.testCases.where({ description: 'Nobody is left behind' }).count()).toBe(1);
});

test('whatever fails, the drafts stay, and only a refusal of the service counts as free', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button } = shellOf(page);
  await describeDrafts(page);
  await button('Generate test cases').click();
  await titleOf(page, 2).fill('No ferry at all');
  const known = control.records.testCases.where({}).count();

  control.stream(drafts, { pause: 0, cutIn: 5 }, { times: 1 });
  await button('Generate more test cases').click();
  expect(await readFailure(page)).toContain('The AI service is unavailable.');
  await page.getByText('AI draft generation could not be completed.').waitFor();
  expect(await page.getByText(notCharged).count()).toBe(0);

  for (const [status, key, text] of [
    [409, 'api.error.credits.requestInProgress', 'already being processed'],
    [413, 'api.error.aiTestCase.contextCapacity', 'exceeds the safe capacity'],
    [429, 'api.error.ai.rateLimited', 'Too many AI requests'],
  ] as const) {
    control.fail(drafts, status, key, { times: 1 });
    await button('Generate more test cases').click();
    expect(await readFailure(page)).toContain(text);
    await page.getByText(notCharged).waitFor();
  }

  await page.getByRole('checkbox', { name: 'Select AI draft 2' }).check();
  for (const [status, key, text] of [
    [409, 'api.error.aiDraftApply.version', 'changed during review'],
    [413, 'api.error.aiDraftApply.capacity', 'exceed the project test case editing limit'],
  ] as const) {
    control.fail(apply, status, key, { times: 1 });
    await button('Add to project').click();
    expect(await readFailure(page)).toContain(text);
  }
  expect(await titleOf(page, 2).inputValue()).toBe('No ferry at all');
  expect(control.records.testCases.where({}).count()).toBe(known);
  await button('Add to project').click();
  await page.getByText('Saved 1 reviewed test cases.').waitFor();
  expect(await page.getByRole('dialog').count()).toBe(0);
  expect(await titleOf(page, 2).count()).toBe(1);
  expect(control.records.testCases.where({}).count()).toBe(known + 1);

  // A deleted design keeps neither the next run nor its own drafts back.
  const design = control.records.designs.where({ title: 'Departures' }).first();
  if (design) control.records.designs.remove(design);
  await button('Generate more test cases').click();
  expect(await readFailure(page)).toContain('Design not found.');
  await page.getByText('No designs selected yet.').waitFor();
  await button('Select all drafts').click();
  await button('Add to project').click();
  await page.getByText('Saved 2 reviewed test cases.').waitFor();
});

test('drafts outlast a project that cannot be read and a deleted section, and are not left without a question', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button, tab, isAt } = shellOf(page);
  await describeDrafts(page);
  await button('Generate test cases').click();
  await titleOf(page, 1).fill('A ferry in the fog');
  const section = control.records.testCaseSections.where({ parentSectionId: null }).all().at(-1);
  if (!section) throw new Error('The sample has no sections.');
  const target = page.getByRole('combobox', { name: 'Destination section' });
  await target.click();
  await page.getByRole('option', { name: section.title, exact: true }).click();

  const mend = control.fail('GET /api/projects/:id/mapping-snapshot', 413, 'api.error.workspace.capacity');
  control.records.testCaseSections.remove(section);
  await returnLater(page);
  await page.getByText('Too many items to display.').waitFor();
  expect(await titleOf(page, 1).isVisible()).toBe(false);
  mend();
  await button('Try again').click();
  await titleOf(page, 1).waitFor();
  expect(await titleOf(page, 1).inputValue()).toBe('A ferry in the fog');
  expect(await target.inputValue()).toBe('No section');

  const [billing] = control.records.billings.where({ projectId: section.projectId }).all();
  if (!billing) throw new Error('The sample project has no credits.');
  control.records.billings.change(billing, { balance: 1 });
  await page.getByRole('combobox', { name: 'Planned steps' }).click();
  await page.getByRole('option', { name: 'Up to 50 steps' }).click();
  await page.getByText('You need 5 more credits.').waitFor();
  await expectQuestions(page, {
    'its own way back': () => page.getByRole('main').getByRole('button', { name: 'Back' }).click(),
    'another tab': () => tab('Milestones').click(),
    'another project': () => shellOf(page).project('港の窓口 Harbour Desk').click(),
    'a step back': () => page.keyboard.press('Alt+ArrowLeft'),
  });
  await button('Top up credits').click();
  await button('Discard changes').click();
  await isAt('달무리 Dalmuri');
  await page.getByRole('tab', { name: 'Plan', selected: true }).waitFor();
});
