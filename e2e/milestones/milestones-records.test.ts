/*
 * Records step results, statuses and memos for test cases in a runner, under slow answers,
 * refusals, lost replies, ended sessions and a missing network. The usual pattern is to hold or
 * fail a route through the service's control, act on the page meanwhile, and then release the
 * route. Promises decide when an answer arrives, so the order of events does not depend on timing.
 * The page is then compared with the stored records, to show that no input is lost, stored twice
 * or put over a colleague's without asking.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Service } from '../../dev/service/service.ts';
import { expectQuestions, shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';
import { paste } from '../testcases/rich-text.fixture.ts';
import { openPlan } from './runner.fixture.ts';

const records = '/api/milestone-testcase-records';
/**
 * Method and path together are what the control expects for delays, failures and counted requests.
 * The path alone is cut out of it where a colleague sends the request.
 */
const judging = 'PUT /api/milestone-testcase-step-results';
const bankTransfer = '계좌이체로 침대 두 개를 결제한다';

/** A test case that one of its steps has failed, on its own page. */
async function openFailedCase() {
  const { page, service, desktop } = await startApplication({ signedIn: 'seoyeon' });
  const { testCases, testRecords, stepResults, memos } = service.control.records;
  await openPlan(page, '2.4', 'iOS 회귀 테스트', '결제');
  await page.getByRole('button', { name: bankTransfer, exact: true }).click();
  await page.getByRole('heading', { name: 'Step results' }).waitFor();
  const testCaseId = testCases.where({ title: bankTransfer }).first()?.id ?? '';
  // Looks the record up at each call, so the tests see its current state and not the one from the
  // opening.
  const stored = () => testRecords.where({ testCaseId }).first();
  // Fixed once at the opening: the steps and memos below are read anew each time, but for this one
  // record.
  const recordId = stored()?.id ?? '';
  return {
    ...{ page, desktop, ...shellOf(page) },
    control: service.control,
    // Steps are numbered from 1 on the page, while the stored results are an array from 0: step(1)
    // belongs to storedSteps()[0].
    step: (number: number) => page.getByRole('combobox', { name: `${number} · Status` }),
    stored,
    storedSteps: () => stepResults.where({ recordId }).all(),
    storedMemos: () => memos.where({ recordId }).all(),
  };
}

/** The session ends by itself, and the user signs in again. */
async function endSession(page: Page, control: Service['control']) {
  control.expireSessions('seoyeon');
  // Expiring happens in the service alone. The focus event gives the page an occasion to notice it
  // and to offer the sign-in.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.getByRole('button', { name: 'Sign in' }).click();
}

const press = async (page: Page, ...keys: string[]) => {
  // One key after the other, since each press may move the focus that the next one depends on.
  for (const key of keys) await page.keyboard.press(key);
};

test('a tester works through twenty cases by keyboard, quicker than the service answers', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { testRunners, testCases, testCaseSteps, stepResults } = control.records;
  const projectId = 'prj_dalmuri';
  const testRunnerId = testRunners.where({ projectId, name: 'Settings' }).first()?.id;
  // This query is evaluated at each call, so its count grows with the records added below. The set
  // after it is a snapshot from before the loop.
  const held = control.records.testRecords.where({ testRunnerId });
  const taken = new Set(held.all().map(({ testCaseId }) => testCaseId));
  for (const { id: testCaseId } of testCases.where({ projectId }).all()) {
    if (held.count() >= 20) break;
    // A case already in the runner would add nothing to the count, and one without steps would
    // have no first step to judge.
    const isNew = !taken.has(testCaseId) && testCaseSteps.where({ testCaseId }).count() > 0;
    if (isNew) await control.as('seoyeon', 'POST', records, { projectId, testRunnerId, testCaseId });
  }
  // Every judgement now takes at least a second, while the loop below moves on as soon as the page
  // shows the choice.
  control.delay(judging, 1000);
  await openPlan(page, '2.4', 'Android regression', 'Settings');

  const quickViews = page.getByRole('button', { name: /^Open the right-side details panel/ });
  await quickViews.first().focus();
  const firstStep = page.getByRole('combobox', { name: '1 · Status' });
  for (let number = 1; number <= 20; number += 1) {
    await press(page, 'Enter');
    // The arrows must not be pressed before the first step has the focus, or they would act on
    // whatever has it until then.
    await expect.poll(() => firstStep.evaluate((field) => field === document.activeElement)).toBe(true);
    await press(page, 'ArrowDown', 'ArrowDown', 'Enter');
    await expect.poll(() => firstStep.inputValue()).toBe('Passed');
    // Escape closes the panel and returns to the list, where the arrow moves on to the next case
    // for the following round.
    await press(page, 'Escape', 'ArrowDown');
  }
  const passed = () =>
    held.all().filter(({ id: recordId }) => stepResults.where({ recordId }).first()?.status === 'PASSED');
  await expect.poll(() => passed().length).toBe(20);
  // Twenty verdicts and exactly twenty requests: none was dropped in the hurry, and none was sent
  // a second time.
  expect(control.requests(judging)).toHaveLength(20);
});

test('a chosen step result shows at once, and gives way to what a colleague has stored meanwhile', async () => {
  const { page, control, step, button, stored, storedSteps } = await openFailedCase();
  const answer = Promise.withResolvers<void>();
  // Only the first judgement is held back, until the promise is resolved. The second one is not
  // delayed by the control.
  control.delay(judging, answer.promise, { times: 1 });
  await step(1).focus();
  await press(page, 'ArrowDown', 'ArrowDown', 'Enter');
  await expect.poll(() => step(1).inputValue()).toBe('Failed');
  await step(2).focus();
  await press(page, 'ArrowDown', 'ArrowDown', 'ArrowDown', 'Enter');
  await expect.poll(() => step(2).inputValue()).toBe('Blocked');
  // Two choices are visible but only one request has gone out: the second waits until the first is
  // answered.
  await expect.poll(() => control.requests(judging)).toHaveLength(1);

  const { projectId, testRunnerId, testCaseId } = stored() ?? {};
  const judgement = { status: 'SKIP', expectedStatusVersion: 1, testerId: 'usr_haruto' };
  const stepResultId = storedSteps()[0]?.id;
  const place = { projectId, testRunnerId, testCaseId, stepResultId };
  // Has to be stored before the held answer is released, so that the user's own judgement meets a
  // newer one.
  await control.as('haruto', 'PUT', judging.replace('PUT ', ''), { ...place, ...judgement });
  answer.resolve();
  await page.getByText('Somebody else has changed it meanwhile: “Skipped”').waitFor();
  await expect.poll(() => step(1).inputValue()).toBe('Skipped');
  // The conflict concerns the first step alone. The choice for the second, which was waiting, is
  // stored as BLOCKED, and the third keeps its result.
  await expect.poll(() => storedSteps().map(({ status }) => status)).toEqual(['SKIP', 'BLOCKED', 'FAILED']);
  expect(await step(2).inputValue()).toBe('Blocked');
  await button('Keep mine').click();
  // Keep mine repeats the refused choice, so SKIP becomes FAILED and the other two stay as they
  // are.
  await expect.poll(() => storedSteps().map(({ status }) => status)).toEqual(['FAILED', 'BLOCKED', 'FAILED']);
});

test('a status that follows from the steps is changed with a reason, and after seeing what a colleague has set', async () => {
  const { page, control, button, stored } = await openFailedCase();
  const dialog = page.getByRole('dialog', { name: 'Change test status' });
  const status = dialog.getByRole('combobox', { name: 'New status' });
  await button('Change status').press('Enter');
  await status.waitFor();
  await press(page, 'ArrowDown', 'ArrowUp', 'Enter');
  await expect.poll(() => status.inputValue()).toBe('Passed');
  await button('Save status').press('Enter');
  // The first attempt has no reason and is stopped in the dialog, which stays open for the rest of
  // the test.
  await dialog.getByText('A reason is required').waitFor();

  // Meanwhile a colleague judges the same record.
  const { projectId, testRunnerId, testCaseId, updatedAt: expectedUpdatedAt } = stored() ?? {};
  // The colleague's change carries the time of the record's last update as it is stored now. Once
  // it is saved, the state that the open dialog started from is outdated.
  const judgement = { status: 'PENDING', comment: 'Again tomorrow', expectedUpdatedAt };
  await control.as('haruto', 'POST', records, { projectId, testRunnerId, testCaseId, ...judgement });
  // No field is clicked first, so the words arrive only if the refused save has put the focus into
  // the comment.
  await page.keyboard.type('The bank was down');
  await button('Save status').press('Enter');
  await button('Keep mine').waitFor();
  expect(stored()?.status).toBe('PENDING');
  // The dialog shows the colleague's status in the words of the page: the stored PENDING reads
  // Untested.
  expect(await dialog.getByRole('group', { name: 'Status' }).innerText()).toContain('Untested');
  await button('Keep mine').press('Enter');
  // Keep mine does not store anything yet. Saving again does, now with the colleague's change
  // taken into account.
  await button('Save status').press('Enter');
  await dialog.waitFor({ state: 'hidden' });
  expect(stored()?.status).toBe('SUCCESS');
  await page.getByRole('listitem').filter({ hasText: 'The bank was down' }).waitFor();
});

test('a status dialog stays with its record, which a colleague has removed from the runner', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button } = shellOf(page);
  await openPlan(page, '2.4', 'iOS 회귀 테스트', '결제');
  const { id: testCaseId } = control.records.testCases.where({ title: bankTransfer }).first() ?? {};
  const held = control.records.testRecords.where({ testCaseId });
  const [record] = held.all();
  // All records of the same runner, read anew at each call. The record in question is among them
  // until it is removed.
  const others = () => control.records.testRecords.where({ testRunnerId: record?.testRunnerId }).all();
  // What the runner should hold in the end: everything except the record that is about to be
  // removed.
  const before = others().filter(({ id }) => id !== record?.id);

  const row = page.getByRole('row').filter({ has: button(bankTransfer) });
  await row.getByRole('button', { name: 'Failed' }).click();
  const dialog = page.getByRole('dialog', { name: 'Change test status' });
  await dialog.getByRole('combobox', { name: 'New status' }).click();
  await page.getByRole('option', { name: 'Passed' }).click();
  const comment = dialog.getByRole('textbox', { name: 'Comment' });
  await comment.fill('The bank was down');
  await control.as('haruto', 'DELETE', `${records}/${record?.id}?projectId=prj_dalmuri`);
  await button('Save status').click();
  await dialog.getByText('no longer in the runner').waitFor();
  expect(await comment.inputValue()).toBe('The bank was down');
  expect(await button('Save status').isDisabled()).toBe(true);
  // Compares whole records, so this fails if the removed one came back and also if the status
  // landed on a different one.
  expect(others()).toEqual(before);
});

test('a test case that a colleague has removed is not put back by the next choice', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { testRunners, testRecords, stepResults } = control.records;
  await openPlan(page, '2.4', 'Android regression', 'Settings');
  const testRunnerId = testRunners.where({ projectId: 'prj_dalmuri', name: 'Settings' }).first()?.id;
  const held = testRecords.where({ testRunnerId });
  // A record without step results is picked, so the choice below is the first judgement it would
  // get.
  const record = held.all().find(({ id: recordId }) => stepResults.where({ recordId }).count() === 0);
  const title = control.records.testCases.where({ id: record?.testCaseId }).first()?.title;
  await page.getByRole('button', { name: `Open the right-side details panel for ${title}` }).click();
  const firstStep = page.getByRole('combobox', { name: '1 · Status' });
  await firstStep.waitFor();
  await control.as('haruto', 'DELETE', `${records}/${record?.id}?projectId=prj_dalmuri`);
  // Counted after the removal; a record created again by the choice would raise the number.
  const left = held.count();
  await firstStep.focus();
  await press(page, 'ArrowDown', 'ArrowDown', 'Enter');
  await page.getByText('This test case is no longer in the runner').waitFor();
  expect(held.count()).toBe(left);
  // The removal is noticed before anything is judged: not a single step result has been sent.
  expect(control.requests(judging)).toEqual([]);
});

test('a refused step result waits in a notice, and takes no letter from the memo that is being written', async () => {
  const { page, control, step, button, storedSteps } = await openFailedCase();
  const refusal = Promise.withResolvers<void>();
  // The refusal waits for the promise, so the test can place it in the middle of the typing.
  control.fail(judging, 503, undefined, { times: 1, after: refusal.promise });
  await step(1).click();
  await page.getByRole('option', { name: 'Blocked' }).click();
  const memo = page.getByRole('textbox', { name: 'Enter a memo' });
  await memo.click();
  await page.keyboard.type('The bank ');
  refusal.resolve();
  // Typing goes on without another click. If the notice took the focus, the letters would end up
  // there and be missing from the memo.
  await page.keyboard.type('asks twice, and then ');
  // The notice names the test case, the step and the choice, so it can be understood away from the
  // field it came from.
  await page.getByText(`${bankTransfer} · 1 · Blocked`).waitFor();
  await page.keyboard.type('again');
  expect((await memo.innerText()).trim()).toBe('The bank asks twice, and then again');
  // The field falls back to the stored result, while the refused choice lives on in the notice
  // until it is tried again.
  expect(await step(1).inputValue()).toBe('Passed');
  await button('Try again').click();
  await expect.poll(() => storedSteps()[0]?.status).toBe('BLOCKED');
  await page.getByText('Not saved').waitFor({ state: 'hidden' });
});

test('a memo that the network interrupts is neither lost nor stored twice', async () => {
  const { page, control, tab, button, storedMemos } = await openFailedCase();
  const memo = page.getByRole('textbox', { name: 'Enter a memo' });
  const text = async () => (await memo.innerText()).trim();
  await memo.click();
  await page.keyboard.type('The bank asks twice');
  // Leaving with an unsent memo raises a question. Cancelling it keeps the page and the text,
  // which the next steps rely on.
  await tab('Test cases').click();
  const question = page.getByRole('dialog', { name: 'Unsaved changes' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await question.waitFor({ state: 'hidden' });

  control.loseReply('POST /api/milestone-testcase-memos', { times: 1 });
  await button('Add memo').press('Enter');
  const failure = page.getByRole('alert').filter({ hasText: 'Could not process the request' });
  await failure.waitFor();
  // With the reply lost, the page does not know whether the memo was stored, so it has to keep the
  // text for another attempt.
  expect(await text()).toBe('The bank asks twice');
  await button('Add memo').click();
  await page.getByRole('listitem').filter({ hasText: 'The bank asks twice' }).waitFor();
  expect(await text()).toBe('');
  await failure.waitFor({ state: 'detached' });
  // The same memo was sent twice and must be there once, whether or not the first attempt had
  // reached the records.
  expect(storedMemos().filter(({ contentHTML }) => contentHTML.includes('The bank asks twice'))).toHaveLength(
    1,
  );
});

test('memos that are refused once their writer has left come back one by one, into the field or a notice', async () => {
  const { page, control, button, storedMemos } = await openFailedCase();
  const route = 'POST /api/milestone-testcase-memos';
  const memo = page.getByRole('textbox', { name: 'Enter a memo' });
  const text = async () => (await memo.innerText()).trim();
  const refusals = Promise.withResolvers<void>();
  // There is no limit on the number of failures: each attempt is refused until mend is called, but
  // none before the promise resolves.
  const mend = control.fail(route, 500, undefined, { after: refusals.promise });
  await memo.click();
  for (const words of ['The bank asks twice', 'And once more']) {
    await page.keyboard.type(words);
    await button('Add memo').press('Enter');
    // The field empties before the service has answered. Waiting for that keeps the second memo
    // from being typed onto the end of the first.
    await expect.poll(text).toBe('');
  }
  // Both memos are still unanswered when the page is left, so the refusals arrive after the field
  // they were written in is gone.
  await page.getByRole('main').getByRole('button', { name: 'Back' }).click();
  await button(bankTransfer).click();
  await memo.waitFor();
  refusals.resolve();
  await button('Got it').click();
  await page.getByRole('alert').filter({ hasText: 'And once more' }).waitFor();
  // The field has room for one memo and takes the first. The second must not overwrite it and
  // stays in a notice.
  expect(await text()).toBe('The bank asks twice');
  mend();
  await button('Add memo').click();
  await button('Try again').click();
  const both = ['<p>And once more</p>', '<p>The bank asks twice</p>'];
  // Other memos of the record and the order are left out of the comparison; only the presence of
  // both texts counts.
  await expect
    .poll(() => storedMemos().map(({ contentHTML }) => contentHTML))
    .toEqual(expect.arrayContaining(both));
});

test('memos that are on their way as the session ends are whole after the next sign-in', async () => {
  const { page, control, desktop, button, storedMemos } = await openFailedCase();
  const route = 'POST /api/milestone-testcase-memos';
  const memo = page.getByRole('textbox', { name: 'Enter a memo' });
  const notice = page.getByRole('region', { name: 'Not saved' });
  const signInAnew = async () => {
    await endSession(page, control);
    // The memo field reappearing means that the sign-in has led back to the same test case.
    await memo.waitFor();
  };
  const image = memo.locator('img');
  const addPicture = async () => {
    await memo.click();
    await paste(page, { files: [['image/png', 0]] });
    // The picture has to be in the field before the memo is sent, and it leaves the field again
    // once the memo is on its way.
    await image.waitFor();
    await button('Add memo').press('Enter');
    await image.waitFor({ state: 'detached' });
  };
  await desktop.setSystemBrowser({ person: 'seoyeon' });
  const before = storedMemos().length;
  // This promise never resolves, so the memos stay on their way until letThrough lifts the delay.
  const letThrough = control.delay(route, new Promise(() => {}));
  await addPicture();
  await signInAnew();
  await image.waitFor();
  // The field was empty after the sign-in, so the picture returned to it and no notice is needed.
  expect(await notice.count()).toBe(0);

  // Whoever writes the next one already finds both.
  await button('Add memo').click();
  await memo.click();
  await page.keyboard.type('See above');
  await signInAnew();
  // Now the field holds newer words. They stay there, and the picture that was on its way is kept
  // in the notice instead.
  expect((await memo.innerText()).trim()).toBe('See above');
  await notice.getByText('Add memo').waitFor();
  letThrough();
  await button('Try again').click();
  // The picture was sent before the sign-in, after it and from the notice, yet the record gains a
  // single memo.
  await expect.poll(() => storedMemos().length).toBe(before + 1);
  // The pattern allows one image and nothing else, which also shows that the later words were not
  // mixed into it.
  expect(storedMemos().filter(({ contentHTML }) => /^<img src=[^>]*>$/.test(contentHTML))).toHaveLength(1);
});

test('a memo that was written beside the list is in sight again after the next sign-in', async () => {
  const { page, desktop, service } = await startApplication({ signedIn: 'seoyeon' });
  await desktop.setSystemBrowser({ person: 'seoyeon' });
  await openPlan(page, '2.4', 'iOS 회귀 테스트', '결제');
  await page.getByRole('button', { name: `Open the right-side details panel for ${bankTransfer}` }).click();
  // The panel is found by the title of its test case, so finding the memo in it again also proves
  // that the same case was reopened.
  const panel = page.getByRole('complementary', { name: `Test case details: ${bankTransfer}` });
  const memo = panel.getByRole('textbox', { name: 'Enter a memo' });
  const text = async () => (await memo.innerText()).trim();
  await memo.click();
  await page.keyboard.type('The bank asks twice');
  await endSession(page, service.control);
  // This draft was never sent. It has to survive the session as plain unsent text.
  await expect.poll(text).toBe('The bank asks twice');

  // Now the memo is sent but never answered. It has left the field, and must return to it after
  // the sign-in like the draft did.
  service.control.delay('POST /api/milestone-testcase-memos', new Promise(() => {}), { times: 1 });
  await panel.getByRole('button', { name: 'Add memo' }).click();
  await expect.poll(text).toBe('');
  await endSession(page, service.control);
  await expect.poll(text).toBe('The bank asks twice');
});

test('each memo is stored by itself, however quickly the next one is written', async () => {
  const { page, control, button, storedMemos } = await openFailedCase();
  const route = 'POST /api/milestone-testcase-memos';
  const memo = page.getByRole('textbox', { name: 'Enter a memo' });
  // The records come newest first. Turning them round gives the order of writing, so new memos can
  // be expected at the end.
  const texts = () =>
    storedMemos()
      .map(({ contentHTML }) => contentHTML)
      .reverse();
  const before = texts();
  const answer = Promise.withResolvers<void>();
  // Holds the first memo so that the second is written and added while the first is still
  // unanswered.
  control.delay(route, answer.promise, { times: 1 });
  await memo.click();
  await page.keyboard.type('Crashes on the old phone.');
  await button('Add memo').press('Enter');
  await expect.poll(async () => (await memo.innerText()).trim()).toBe('');
  await page.keyboard.type('Fine on the new one.');
  await button('Add memo').press('Enter');
  // The one failure is meant for the second memo, as the alert below confirms; the first is
  // already waiting for its delayed answer.
  control.fail(route, 503, undefined, { times: 1 });
  await page.keyboard.type('The tablet ');
  answer.resolve();
  await page.getByRole('alert').filter({ hasText: 'Fine on the new one.' }).waitFor();
  // The third memo is typed on both sides of the refusal, which must neither move the focus nor
  // put the second memo's text into the field.
  await page.keyboard.type('is slow.');
  await button('Try again').click();
  const first = ['<p>Crashes on the old phone.</p>', '<p>Fine on the new one.</p>'];
  // The order counts here: the retried memo follows the first, and the third is not stored before
  // it has been added itself.
  await expect.poll(texts).toEqual([...before, ...first]);
  await button('Add memo').press('Enter');
  await expect.poll(texts).toEqual([...before, ...first, '<p>The tablet is slow.</p>']);
});

test('what is half written stays open while the network is away', async () => {
  const { page, button, stored } = await openFailedCase();
  const memo = page.getByRole('textbox', { name: 'Enter a memo' });
  const network = page.context();
  await memo.click();
  await page.keyboard.type('The bank ');
  await network.setOffline(true);
  // Being offline blocks only the sending. The field stays open, and the words typed next are
  // added to those already there.
  await expect.poll(() => button('Add memo').isDisabled()).toBe(true);
  await page.keyboard.type('asks twice');
  await network.setOffline(false);
  // Playwright waits for the button to be enabled, which happens once the page has noticed that
  // the network is back.
  await button('Add memo').click();
  await page.getByRole('listitem').filter({ hasText: 'The bank asks twice' }).waitFor();

  await button('Change status').press('Enter');
  const reason = page.getByRole('dialog').getByRole('textbox', { name: 'Comment' });
  await reason.fill('It was ');
  await network.setOffline(true);
  await expect.poll(() => button('Save status').isDisabled()).toBe(true);
  await page.keyboard.type('the weekend');
  await network.setOffline(false);
  await expectQuestions(page, { Escape: () => page.keyboard.press('Escape') });
  // The dialog must still be open with its reason after Escape was tried, or there would be
  // nothing left to save.
  await button('Save status').click();
  await reason.waitFor({ state: 'hidden' });
  await page.getByRole('listitem').filter({ hasText: 'It was the weekend' }).waitFor();
  // No new status was chosen, so the reason is added and the record stays at FAIL.
  expect(stored()?.status).toBe('FAIL');
});

test('nothing can be recorded as long as it is not known what is stored', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { button } = shellOf(page);
  await openPlan(page, '2.4', 'iOS 회귀 테스트', '결제');
  await button(bankTransfer).waitFor();
  // Set only after the list is there, so that the failure hits the reading of the records for the
  // opened test case.
  const mend = service.control.fail(`GET ${records}`, 500);
  await button(bankTransfer).click();
  const retry = page.getByRole('main').getByRole('button', { name: 'Reload' });
  // It is busy until the page has given up trying by itself.
  await retry.click({ trial: true });
  // None of the three controls may be present, because a judgement made now would rest on a state
  // nobody has read.
  expect(await button('Change status').or(button('Add memo')).or(page.getByRole('combobox')).count()).toBe(0);
  // The route has to work again before the click, or the reload would fail like the attempts
  // before it.
  mend();
  await retry.click();
  await button('Change status').waitFor();
});

test('who comes back from a test case goes on in the list as they left it', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  const { button } = shellOf(page);
  await openPlan(page, '2.4', 'iOS 회귀 테스트', '결제');
  const search = page.getByPlaceholder('Search by ID');
  await search.fill('결제한다');
  const back = page.getByRole('main').getByRole('button', { name: 'Back' });
  // Polled, because the list has to be drawn again before the focus can return to its button.
  const hasFocus = (name: string) =>
    expect.poll(() => button(name).evaluate((found) => found === document.activeElement)).toBe(true);
  await button(bankTransfer).press('Enter');
  await page.getByRole('heading', { name: 'Step results' }).waitFor();
  await back.press('Enter');
  await hasFocus(bankTransfer);
  // The search survives the visit to the test case, so the tester is back in the same narrowed
  // list.
  expect(await search.inputValue()).toBe('결제한다');

  // Beside the list as well: Escape leads back from the midst of a memo.
  const quickView = `Open the right-side details panel for ${bankTransfer}`;
  await button(quickView).press('Enter');
  const memo = page.getByRole('textbox', { name: 'Enter a memo' });
  await memo.click();
  await page.keyboard.type('Wait');
  await press(page, 'Escape');
  // The unsent word makes Escape ask first. Only after discarding does the panel close and the
  // focus go back to its button.
  await button('Discard changes').press('Enter');
  await hasFocus(quickView);

  // The way over the original test case leads back to the record.
  await button(quickView).press('Enter');
  await button('Edit original test case').click();
  await page.getByRole('textbox', { name: 'Title', exact: true }).fill('Bank transfer');
  await button('Edit').click();
  // The panel opens under the changed title, so it is still the same record although the case no
  // longer has the name it was found by.
  await page.getByRole('complementary', { name: 'Bank transfer' }).waitFor();
  // The new title does not contain the search text, and still the search is kept and the panel
  // shown.
  expect(await search.inputValue()).toBe('결제한다');
  await page.keyboard.press('Escape');

  // Opened anew, it shows everything again.
  await back.press('Enter');
  await hasFocus('결제');
  await press(page, 'Enter');
  await search.waitFor();
  // Going back to the test cases of one visit keeps the search, but leaving the runner and
  // entering it again starts with an empty one.
  expect(await search.inputValue()).toBe('');
});
