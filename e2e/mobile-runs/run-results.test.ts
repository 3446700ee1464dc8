import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { keyboardUser } from '../harness/keyboard-user.ts';
import { startApplication } from '../harness/start-application.ts';

const title = 'A night from Seoul begins with the train to Busan';

/** Opens a colleague's run of the sample that has failed. */
async function openFailedRun() {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { records } = service.control;
  const testCaseId = records.testCases.where({ title }).first()?.id ?? '';
  const { tab, button } = shellOf(page);
  const choose = async (name: string | RegExp, option: string | RegExp) => {
    await page.getByRole('combobox', { name }).click();
    await page.getByRole('option', { name: option }).click();
  };
  await tab('Settings').click();
  await tab('Devices').click();
  await button('Device & app tools').click();
  await button('Run automation scenarios').click();
  await choose('Project', /Dalmuri$/);
  await choose(/Recent server runs/, new RegExp(`${title} Failed`));
  return { page, service, button, choose, record: () => records.testRecords.where({ testCaseId }).first() };
}

test("a failed run's result comes into a runner's record as it was reviewed, or not at all", async () => {
  const { page, service, button, choose, record } = await openFailedRun();
  await choose('Milestone', /^2\.4/);
  await choose('Runner', 'Tonight');
  await choose('Record', title);
  const reviewed = page.getByRole('checkbox', { name: /I have checked the original and current/ });
  const note = page.getByRole('textbox', { name: 'Note (optional)' });
  // The record and the step that failed have the same word.
  await expect.poll(() => page.getByText('Untested → Failed').count()).toBe(2);
  await note.fill('Busan is missing');
  await button('Apply results').click();
  await page.getByText('confirm the review').waitFor();
  await reviewed.check();

  // Meanwhile a colleague tests it by hand.
  const { id = '', testRunnerId, testCaseId, updatedAt: expectedUpdatedAt } = record() ?? {};
  const judged = { status: 'SUCCESS', comment: 'By hand', expectedUpdatedAt };
  const change = await service.control.as('haruto', 'POST', '/api/milestone-testcase-records', {
    projectId: 'prj_dalmuri',
    testRunnerId,
    testCaseId,
    ...judged,
  });
  expect(change.status).toBe(200);
  await button('Apply results').click();
  await page.getByText('State changed or application status needs checking.').waitFor();
  await page.getByText('Passed → Failed').waitFor();
  expect(await reviewed.isChecked()).toBe(false);
  expect(record()?.status).toBe('SUCCESS');

  await reviewed.check();
  const user = await keyboardUser(page);
  // What is stored stays so, although the reading after it fails.
  const mend = service.control.fail('GET /api/mobile-automation/runs/:runId/reflect-result', 503);
  await button('Apply results').click();
  const applied = page.getByText('Results were applied on the server. Failed');
  await applied.waitFor();
  await button('Reload').waitFor();
  expect(await page.getByText('State changed or application status needs checking.').count()).toBe(0);
  mend();
  await button('Reload').click();
  await page.getByText('Failed → Failed').first().waitFor();
  expect(await applied.count()).toBe(1);
  const successes = (await user.hears(/^Results were applied/)).filter((text) => /^Results/.test(text));
  expect(successes).toHaveLength(1);
  expect(record()?.status).toBe('FAIL');
  expect(service.control.records.memos.where({ recordId: id }).values('contentHTML')).toContain(
    '<p>Busan is missing</p>',
  );
  expect(await reviewed.isChecked()).toBe(false);
});

test('a result whose reply was lost is applied once, with a note that outlasts whatever happens meanwhile', async () => {
  const { page, service, button, choose, record } = await openFailedRun();
  const { control } = service;
  const reviewed = page.getByRole('checkbox', { name: /I have checked the original and current/ });
  const note = page.getByRole('textbox', { name: 'Note (optional)' });
  await choose('Milestone', /^2\.4/);
  await choose('Runner', 'Tonight');
  await choose('Record', title);
  await reviewed.check();

  const mend = control.loseReply('GET /api/projects/:projectId/members');
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange', { bubbles: true })));
  await button('Reload').waitFor();
  expect(await reviewed.isEnabled()).toBe(false);
  mend();
  await button('Reload').click();
  await expect.poll(() => reviewed.isEnabled()).toBe(true);

  await note.click();
  await page.keyboard.type('Busan');
  await page.context().setOffline(true);
  await page.keyboard.type(' is');
  await page.context().setOffline(false);
  await page.keyboard.type(' missing');
  await choose(/Recent server runs/, /^The first screen greets/);
  await choose(/Recent server runs/, new RegExp(`${title} Failed`));
  expect(await note.inputValue()).toBe('Busan is missing');

  const applying = 'POST /api/mobile-automation/runs/:runId/reflect-result';
  control.loseReply(applying, { times: 1 });
  await reviewed.check();
  await button('Apply results').click();
  await page.getByText('State changed or application status needs checking.').waitFor();
  await page.getByText('Failed → Failed').first().waitFor();
  await reviewed.check();
  await button('Apply results').click();
  await page.getByText('Results were applied on the server. Failed').waitFor();
  expect(control.requests(applying)).toHaveLength(1);
  expect(control.records.memos.where({ recordId: record()?.id }).values('contentHTML')).toEqual([
    '<p>Busan is missing</p>',
  ]);
  expect(await note.inputValue()).toBe('');
});

test('a failure is explained once, after consent, although the answer was lost', async () => {
  const { page, service, button } = await openFailedRun();
  const { control } = service;
  // Its computer has told it in Korean.
  await page.getByText('Found: “Seoul Station → Osaka”').waitFor();
  await button('Prepare analysis').click();
  await button('Check selected model').click();
  await page.getByText('Verified actual model').waitFor();
  await button('Request analysis').click();
  await page.getByText('Select a model and confirm consent.').waitFor();
  await page.getByRole('checkbox', { name: /original step text will be sent/ }).check();

  const asking = 'POST /api/mobile-automation/runs/:runId/failure-analysis';
  control.loseReply(asking, { times: 1 });
  await button('Request analysis').click();
  await button('Check original request').and(page.locator(':focus')).click();
  await page.getByText('Check original expectation').first().waitFor();
  await page.getByText('assertText: Actual result differs').waitFor();
  await button('Refresh result').and(page.locator(':focus')).waitFor();
  expect(control.requests(asking)).toHaveLength(2);
  expect(control.records.failureAnalyses.where({}).count()).toBe(1);
});
