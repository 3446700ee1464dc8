/*
 * Finds the run's test case through its record in the service, then clicks from the plan to that
 * case and opens the run listed first. The last wait looks for the run's id, so an older run does
 * not pass it.
 */
import type { Page } from 'playwright-core';
import type { Service } from '../dev/service/service.ts';
import { openPlan } from './runner.fixture.ts';

/** Opens the latest run of its test record, as a tester who comes along does. */
export async function openWebRun(page: Page, service: Service, runId: string): Promise<void> {
  const { webRuns, testRecords, testCases } = service.control.records;
  const record = testRecords.find(webRuns.find(runId)?.recordId);
  const { title = '' } = testCases.find(record?.testCaseId) ?? {};
  await openPlan(page, '2.4', 'Lost and found', 'Staging');
  await page.getByRole('button', { name: title, exact: true }).click();
  const latest = page.locator('.vostrel-web-execution-panel__run').first();
  await latest.getByRole('button', { name: 'View run' }).click();
  await page.getByText(runId, { exact: true }).waitFor();
}
