import { expect, test } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import type { Records } from '../../dev/service/records/records.ts';
import { shellOf } from '../desktop/shell.fixture.ts';
import { allowWork } from '../devices/device-work.fixture.ts';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from '../milestones/runner.fixture.ts';
import { leaveOutLastStep } from './phone-runner.fixture.ts';

const title = 'A bed for tonight is held after three choices';

/** Has a test case run on the phone from its own page, once the service's scenarios are as the test wants them. */
async function runTestCase(changeScenarios = (_records: Records) => {}) {
  const { page, service } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  changeScenarios(service.control.records);
  const { tab, button } = shellOf(page);
  const choose = async (name: string, option: string | RegExp) => {
    await page.getByRole('combobox', { name }).first().click();
    await page.getByRole('option', { name: option }).click();
  };
  await tab('Test cases').click();
  await page.getByPlaceholder('Search').first().fill(title);
  await page.getByRole('link', { name: title }).click();
  await button('Run test').click();
  await choose('Platform', 'Android');
  await choose('Device', 'Pixel 8');
  await page.getByRole('dialog').getByRole('button', { name: 'Run test' }).click();
  return { page, service, button, choose };
}

test("a test case is run from its own page, and passes into a runner's record", async () => {
  const { page, service, button, choose } = await runTestCase();
  await choose('Milestone', /^2\.4/);
  await choose('Test plan', 'Android regression');
  await choose('Runner', 'Tonight');
  // The last choice starts the run.
  await allowWork(page, () => choose('Record', title));
  await page.getByText('Untested → Passed').first().waitFor();
  await page.getByRole('checkbox', { name: /I have checked the original and current/ }).check();
  await button('Apply results').click();
  await page.getByText('Results were applied on the server. Passed').waitFor();
  const { testCases, testRecords } = service.control.records;
  const testCaseId = testCases.where({ title }).first()?.id ?? '';
  expect(testRecords.where({ testCaseId }).values('status')).toEqual(['SUCCESS']);

  // Another runner has another record, and nothing is repeated into that.
  await choose('Runner', 'Settings');
  await page
    .getByRole('group')
    .filter({ has: button('Retry') })
    .hover();
  await page.getByRole('tooltip', { name: /choose the runner’s record/ }).waitFor();
});

test('a test case whose scenario leaves out a step leads to its editor at once', async () => {
  const { page, button } = await runTestCase(leaveOutLastStep);
  await page.getByText('Automation commands do not map to all').waitFor();
  await button('Open scenario editor').click();
  await button('Load version').click();
  await page.getByText(/^Automation actions: [1-9]/).waitFor();
});

test('a test case of a site leads to where it runs, and so does the batch of its runner', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { tab, button } = shellOf(page);
  const siteTest = 'The search counts what it found';
  await tab('Test cases').click();
  await page.getByPlaceholder('Search').first().fill(siteTest);
  await page.getByRole('link', { name: siteTest }).click();
  // Until the scenarios are read, the form for devices shows and has the focus.
  const isFormSeen = Promise.withResolvers<void>();
  service.control.delay('GET /api/mobile-automation/scenarios', isFormSeen.promise);
  await button('Run test').click();
  await page.getByRole('combobox', { name: 'Platform' }).and(page.locator(':focus')).waitFor();
  isFormSeen.resolve();
  await page.getByText('Web tests run from Milestones.').waitFor();
  await page.getByRole('dialog').and(page.locator(':focus')).waitFor();
  await button('Open milestones').click();

  await button('Add milestone').waitFor();
  await openPlan(page, '2.4', 'Lost and found');
  await button('Run sequentially: Staging').click();
  await button('Open runner').click();
  await button(siteTest).click();
  await button('Run with AI').waitFor();
});
