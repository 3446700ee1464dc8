import type { Page } from 'playwright-core';
import type { Service } from '../../dev/service/service.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import type { WebRunStartRequest } from '../../shared/contracts/web-runs/web-run-state.ts';
import { openPlan } from '../milestones/runner.fixture.ts';

declare const desktopBridge: DesktopBridge;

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

/** Starts a run without the way through its dialog. */
export const startWebRun = (page: Page, request: WebRunStartRequest) =>
  page.evaluate(async (wanted) => {
    await desktopBridge.selectWebRunProject(wanted.projectId);
    return desktopBridge.startWebRun(wanted);
  }, request);

/** Begins a run and lets it reach the tested site, which this computer itself serves. */
export async function allowLocalAddress<Result>(page: Page, begin: () => Promise<Result>): Promise<Result> {
  const asked = page.context().waitForEvent('page');
  const begun = begin();
  const question = await asked;
  await question.getByRole('checkbox').check();
  await question
    .getByRole('button', { name: 'Allow' })
    .click()
    // The window closes under the click.
    .catch(() => {});
  return begun;
}
