import type { Page } from 'playwright-core';
import type { Service } from '../dev/service/service.ts';
import { openPlan } from './runner.fixture.ts';

/** Opens a run of the sample's web tests by a memo of its test record, which names it while it still goes on. */
export async function openWebRun(page: Page, service: Service, runId: string): Promise<void> {
  const { webRuns, testRecords, testCases, memos } = service.control.records;
  const recordId = webRuns.find(runId)?.recordId;
  const testCaseId = testRecords.find(recordId)?.testCaseId;
  const authorId = webRuns.find(runId)?.requestedById ?? '';
  if (!recordId) throw new Error('No such run');
  if (memos.where({ webRunId: runId }).count() === 0)
    memos.add({ recordId, authorId, contentHTML: '<p>Running</p>', webRunId: runId });
  await openPlan(page, '2.4', 'Lost and found', 'Staging');
  await page.getByRole('button', { name: testCases.find(testCaseId)?.title ?? '', exact: true }).click();
  await page.getByRole('button', { name: 'View run', exact: true }).click();
}
