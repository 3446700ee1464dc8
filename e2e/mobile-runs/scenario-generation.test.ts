import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { allowWork } from '../devices/device-work.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

const title = 'A bed for tonight is held after three choices';

async function openEditor(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'Settings' }).click();
  await page.getByRole('tab', { name: 'Devices' }).click();
  await page.getByRole('button', { name: 'Device & app tools' }).click();
  await page.getByRole('button', { name: 'Scenario editor' }).click();
  const choices = { Project: /Dalmuri/, 'Test case': title, App: /Android/ };
  for (const [field, option] of Object.entries(choices)) {
    await page.getByRole('combobox', { name: field, exact: true }).click();
    await page.getByRole('option', { name: option }).first().click();
  }
}

test('a scenario is written from the screens of an app, accepted, and follows its test case', async () => {
  const { page, service, devices } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  const { control } = service;
  const { records } = control;
  const paidFor = () => records.modelProbes.where({}).count() + records.scenarioGenerations.where({}).count();
  const paidBefore = paidFor();
  await openEditor(page);
  const panel = page.getByRole('region', { name: 'Generate scenario with AI' });
  const press = (name: string) => panel.getByRole('button', { name }).click();

  await panel.getByRole('combobox', { name: 'Device' }).click();
  await page.getByRole('option', { name: 'Pixel 8' }).click();
  await allowWork(page, () => press('Capture screen'));
  await panel.getByRole('button', { name: 'Add screen' }).and(page.locator(':enabled')).waitFor();
  // Each screen joins the one before, however late its collection is listed.
  const quicken = control.delay('GET /api/mobile-automation/scenario-generations', 700);
  for (const next of ['start', 'place_0', 'departure_0']) {
    const collected = records.scenarioMappings.where({}).count();
    devices.phones.inHand(pixel.serial).touch({ tap: next });
    await allowWork(page, () => press('Add screen'));
    await vi.waitFor(() => expect(records.scenarioMappings.where({}).count()).toBe(collected + 1));
  }
  quicken();

  control.loseReply('POST /api/projects/:id/app-discovery/model-probes', { times: 1 });
  await press('Check model');
  await panel.getByRole('alert').waitFor();
  await press('Check model');
  await panel.getByText('Model verified').waitFor();
  control.loseReply('POST /api/mobile-automation/scenario-generations', { times: 1 });
  await press('Generate scenario');
  await panel.getByRole('alert').waitFor();
  await press('Generate scenario');
  await panel.getByText('Text to check: Starling').waitFor();
  expect(paidFor() - paidBefore).toBe(2);

  await press('Save reviewed version');
  await panel.getByText('Review the candidate and select the checkbox').waitFor();
  await panel.getByRole('checkbox', { name: 'I confirmed that this matches' }).check();
  await panel.getByRole('button', { name: 'Save reviewed version' }).press('Enter');
  await panel.getByText('This candidate is saved').and(page.locator(':focus')).waitFor();
  await panel.getByText(/Version \d+ saved/).waitFor();
  await page.getByRole('listbox').getByRole('option').nth(7).waitFor();

  await panel.getByRole('checkbox', { name: 'When a test case is saved' }).check();
  await press('Save refresh settings');
  await page.getByText('Automatic test case refresh on').waitFor();
  const testCase = records.testCases.where({ title }).first();
  const { status } = await control.as('seoyeon', 'PATCH', `/api/testcases/${testCase?.id}`, {
    projectId: testCase?.projectId,
    expectedUpdatedAt: testCase?.updatedAt,
    preconditions: 'The app shows its first screen, in English',
  });
  expect(status).toBe(200);
  await press('View candidate');
  await panel.getByText('Needs review').first().waitFor();
  expect(records.refreshJobs.where({}).values('status')).toEqual(['REVIEW_REQUIRED']);
});
