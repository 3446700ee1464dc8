/*
 * Drives the runner pages of a milestone plan through a Playwright page and compares what is shown
 * with the records of the development service. Each test starts its own application, reaches the
 * plan with openPlan, and uses the service's control to lose a reply, fail or delay a request, or
 * act as another user. Such trouble has to be armed before the click that sends the request
 * concerned. Results are read from the records again after an action, so a page that merely looks
 * right does not pass.
 */
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import type { Service } from '../../dev/service/service.ts';
import { expectQuestions, shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from './runner.fixture.ts';

const plan = ['2.4 여권 등록과 침대 선택', 'iOS 회귀 테스트'] as const;
const saving = 'POST /api/milestone-testcase-records';
const removing = 'DELETE /api/milestone-testcase-records/:recordId';
const reading = 'GET /api/milestone-testcase-records';

/**
 * The id is looked up once, so both functions keep to the same runner. The records are queried on
 * each call, which lets a test compare the state before a save with the one after it.
 */
function runnerOf({ control: { records } }: Service, name: string) {
  const id = records.testRunners.where({ name }).first()?.id ?? '';
  const held = () => records.testRecords.where({ testRunnerId: id }).all();
  const titles = () => held().map((record) => records.testCases.find(record.testCaseId)?.title);
  return { held, titles };
}

/**
 * Waiting until the button is hidden keeps the caller's next click from meeting a message that is
 * still closing over the dialog.
 */
async function dismissFailure(page: Page): Promise<void> {
  const { button } = shellOf(page);
  await button('Got it').click();
  await button('Got it').waitFor({ state: 'hidden' });
}

test('a runner is made once although the answer was lost, then changed and deleted', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button } = shellOf(page);
  // Looks for the name without the spaces typed around it below, so finding one runner also shows
  // that they were trimmed.
  const stored = () => control.records.testRunners.where({ name: 'Night train' }).all();
  await openPlan(page, ...plan);

  await button('Add runner').click();
  const dialog = page.getByRole('dialog');
  const name = dialog.getByRole('textbox', { name: 'Runner name' });
  await name.fill('  ');
  await page.keyboard.press('Enter');
  await dialog.getByText('Enter a name').waitFor();
  await name.fill(' Night train ');
  // Armed after the blank name was refused, so it meets the first real creation. The service
  // stores that runner, but the page sees a failure; a second attempt that simply created again
  // would leave two.
  control.loseReply('POST /api/test-runners', { times: 1 });
  await page.keyboard.press('Enter');
  await page.getByRole('alert').waitFor();
  expect(await name.inputValue()).toBe(' Night train ');
  await dialog.getByRole('button', { name: 'Create' }).click();
  const row = page.getByRole('row', { name: /Night train/ });
  await row.waitFor();
  expect(stored()).toHaveLength(1);

  // Somebody else changes it after the list was read.
  const [runner] = stored();
  // The timestamp comes from the stored runner, so this change builds on its current state,
  // whereas the page still holds the older one.
  const change = { description: 'Sleeper cars', managerId: null, expectedUpdatedAt: runner?.updatedAt };
  await control.as('haruto', 'PATCH', `/api/test-runners/${runner?.id}?projectId=prj_dalmuri`, change);
  await row.getByRole('button', { name: 'Edit' }).click();
  await dialog.getByRole('combobox', { name: 'Assignee' }).fill('田中');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await dialog.getByRole('button', { name: 'Edit' }).click();
  await row.getByText('田中 陽斗').waitFor();
  // The page edited the assignee alone. Sending back its old copy of the other fields would have
  // wiped the colleague's description.
  expect(stored()).toMatchObject([{ description: 'Sleeper cars' }]);

  await row.getByRole('button', { name: 'Delete' }).click();
  await dialog.getByRole('button', { name: 'Delete' }).click();
  await row.waitFor({ state: 'detached' });
  expect(stored()).toHaveLength(0);
});

test("a runner's test cases are exchanged, and a save that broke off goes on where it was", async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button } = shellOf(page);
  const runner = runnerOf(service, '가입');
  const before = runner.titles();
  await openPlan(page, ...plan, '가입');
  await button('Select test cases').click();
  const dialog = page.getByRole('dialog', { name: 'Select test cases' });
  const list = dialog.getByRole('tree', { name: 'Test Cases' });
  const search = dialog.getByPlaceholder('Search test cases');
  // A search is typed first so that choosing a section has something to clear; left in place, it
  // could hide the test cases picked next.
  await search.fill('Settings');
  await dialog.getByRole('tree', { name: 'Sections' }).getByText('인증번호', { exact: true }).click();
  expect(await search.inputValue()).toBe('');
  const section = list.locator('[data-testcase-section-id]').filter({ hasText: '인증번호' });
  // Measures in the browser how far the section's row lies below the top of its scrolling area.
  // Rounding removes fractions of a pixel, and polling allows for scrolling that has not ended.
  // Without a surrounding area the result is null, which does not pass either.
  const distance = () =>
    section.evaluate((row) => {
      const area = row.closest('.vostrel-testcase-tree__area');
      return area && Math.round(row.getBoundingClientRect().top - area.getBoundingClientRect().top);
    });
  await expect.poll(distance).toBe(16);

  // A text locator matches part of a text, so the beginning of a title is enough as long as it
  // fits a single element in the list.
  const pick = (title: string) => list.getByText(title).click();
  const [late, wrong] = ['문자가 늦게 와도 마지막에 받은 번호만 통한다', '틀린 인증번호를 다섯 번'];
  const [first, second] = ['앱을 처음 실행하고', '국가를 일본(+81)으로'];
  // A click toggles a test case: two of these were not in the runner and two were, so its 7
  // records become 7 - 2 + 2 = 7 selected.
  for (const title of [late, first, second, wrong]) await pick(title);
  await dialog.getByText('7 selected · 2 added · 2 removed').waitFor();
  await expectQuestions(page, { Cancel: () => dialog.getByRole('button', { name: 'Cancel' }).click() });

  // Meanwhile a colleague adds one more, which is not theirs to lose.
  const { id: testCaseId = '' } =
    control.records.testCases.where({ title: '夜の間は急ぎの知らせだけを鳴らす' }).first() ?? {};
  const testRunnerId = runner.held()[0]?.testRunnerId;
  // The FAIL status marks the colleague's record, so that it can be recognised among the runner's
  // records after the save.
  const added = { projectId: 'prj_dalmuri', testRunnerId, testCaseId, status: 'FAIL' };
  expect((await control.as('haruto', 'POST', '/api/milestone-testcase-records', added)).status).toBe(200);

  // Has to follow the colleague's request, which uses the same route and would otherwise use up
  // the single failure.
  control.fail(saving, 500, undefined, { times: 1 });
  await button('Save selection').click();
  await dismissFailure(page);
  // Both removals went through before the first addition failed, so none is left to do. The
  // colleague's record now counts too: 7 - 2 + 1 = 6 are stored, and the 2 pending additions make
  // 8.
  await dialog.getByText('8 selected · 2 added · 0 removed').waitFor();
  // Counted once the dialog has caught up after the failure, so the difference further down covers
  // just the reads that follow the second save.
  const reads = control.requests(reading).length;
  await button('Save selection').click();
  await dialog.waitFor({ state: 'hidden' });

  expect(runner.titles()).toHaveLength(before.length + 1);
  expect(runner.held().map(({ status }) => status)).toContain('FAIL');
  // Still two after both attempts: the second save did not repeat the removals of the first.
  expect(control.requests(removing)).toHaveLength(2);
  // The colleague's addition and the page's two make three; the failed request is left out by its
  // status.
  expect(control.requests(saving).filter(({ status }) => status === 200)).toHaveLength(3);
  // Only the page in sight is read again.
  await expect.poll(() => control.requests(reading).length - reads).toBe(1);
  await page.getByText('8', { exact: true }).first().waitFor();
});

test('testers are set one after another without waiting, and records are removed up to the one that fails', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button } = shellOf(page);
  const runner = runnerOf(service, '가입');
  await openPlan(page, ...plan, '가입');
  // The heading row has a checkbox as well, so index 0 is the heading and the 7 records of this
  // runner give 8 rows.
  const rows = page.getByRole('row').filter({ has: page.getByRole('checkbox') });

  // Holds back the first tester's save until the second has been chosen, so that the two changes
  // really overlap.
  const gate = Promise.withResolvers<void>();
  control.delay(saving, gate.promise, { times: 1 });
  for (const index of [5, 6]) {
    await rows.nth(index).getByRole('combobox').click();
    await page.getByRole('option', { name: /田中/ }).click();
  }
  gate.resolve();
  const haruto = control.records.users.where({ name: '田中 陽斗' }).first()?.id;
  await vi.waitFor(() => expect(runner.held().filter(({ testerId }) => testerId === haruto)).toHaveLength(2));

  await page.getByPlaceholder('Search by ID').fill('tc000003');
  await expect.poll(() => rows.count()).toBe(2);
  await rows.nth(1).getByRole('checkbox').check();
  await page.getByPlaceholder('Search by ID').fill('');
  await expect.poll(() => rows.count()).toBe(8);
  // Ticking a box that is ticked already changes nothing, so the count of 2 also shows that this
  // is another record than the one ticked under the search.
  await rows.nth(1).getByRole('checkbox').check();
  await button('Remove selected (2)').waitFor();
  await page.getByPlaceholder('Search by ID').fill('tc000003');
  // Ticked records that the search hides are not counted here, nor listed in the dialog, but their
  // ticks return once the search is cleared.
  await button('Remove selected (1)').click();
  const dialog = page.getByRole('dialog', { name: 'Remove test cases' });
  await dialog.getByRole('listitem').filter({ hasText: 'TC000003' }).waitFor();
  expect(await dialog.getByRole('listitem').count()).toBe(1);
  await page.keyboard.press('Escape');
  await page.getByPlaceholder('Search by ID').fill('');
  control.fail(removing, 500, undefined, { times: 1 });
  await button('Remove selected (2)').click();
  await dialog.getByRole('button', { name: 'Remove' }).click();
  await dismissFailure(page);
  // The failure is armed for one request. Had the removal gone on to the second record, that one
  // would have succeeded and left 6.
  expect(runner.held()).toHaveLength(7);
  await dialog.getByRole('button', { name: 'Remove' }).click();
  await dialog.waitFor({ state: 'hidden' });
  expect(runner.held()).toHaveLength(5);
  await button('Remove selected (0)').waitFor();
  await expect
    .poll(() =>
      rows
        .nth(1)
        .getByRole('checkbox')
        .evaluate((box) => box === document.activeElement),
    )
    .toBe(true);
  // It stays with whoever goes elsewhere.
  await page.getByText('Status breakdown').click();
  // Passing requestAnimationFrame as the executor hands it the resolve function, so each promise
  // settles with the next frame. Three frames give the page time to pull the focus back, which it
  // must not do after a click elsewhere.
  const isNowhere = page.evaluate(async () => {
    for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
    return document.activeElement === document.body;
  });
  expect(await isNowhere).toBe(true);
});

test('what somebody tests who has left the project is renamed and judged by others, and still names them', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { records } = control;
  const runner = records.testRunners.where({ name: '결제' }).first();
  const record = records.testRecords.where({ testRunnerId: runner?.id, status: 'FAIL' }).first();
  const member = records.members.where({ projectId: 'prj_dalmuri', userId: 'usr_emma' }).first();
  if (!runner || !record || !member) throw new Error('The sample has changed');
  // The assignments come before the member is deleted, so that the runner and the record are left
  // pointing at somebody outside the project.
  records.testRunners.change(runner, { managerId: member.userId });
  records.testRecords.change(record, { testerId: member.userId });
  await control.as('seoyeon', 'DELETE', `/api/projects/prj_dalmuri/members/${member.id}`);

  await openPlan(page, ...plan);
  // Locators are resolved when used, so this one serves the runner's dialog first and the status
  // dialog later.
  const dialog = page.getByRole('dialog');
  await page.getByRole('row', { name: '결제' }).getByRole('button', { name: 'Edit' }).click();
  await dialog.getByRole('textbox', { name: 'Runner name' }).fill('Payment');
  await dialog.getByRole('button', { name: 'Edit' }).click();
  await page.getByRole('button', { name: 'Payment', exact: true }).click();

  const row = page.locator(`[data-record="${record.id}"]`);
  await row.getByRole('button', { name: 'Failed' }).click();
  await dialog.getByRole('combobox', { name: 'New status' }).click();
  await page.getByRole('option', { name: 'Passed' }).click();
  await dialog.getByRole('textbox', { name: 'Comment' }).fill('Works again');
  await dialog.getByRole('button', { name: 'Save status' }).click();
  await row.getByRole('button', { name: 'Passed' }).waitFor();
  expect(await row.getByRole('combobox', { name: 'Tester' }).inputValue()).toBe('Emma Lindqvist');
  // Saving the runner clears a manager who has left, while the record below keeps its tester.
  expect(records.testRunners.find(runner.id)).toMatchObject({ name: 'Payment', managerId: null });
  expect(records.testRecords.find(record.id)).toMatchObject({ status: 'SUCCESS', testerId: member.userId });
});
