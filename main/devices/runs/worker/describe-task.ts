/*
 * Builds the description of a claimed run from the server's summary, falling back to the claim
 * itself when that cannot be read. The result is undefined if neither fits `WorkerTask`.
 */
import { z } from 'zod';
import { WorkerTask } from '../../../../shared/contracts/mobile-runs/mobile-run.ts';
import type { DesktopAuth } from '../../../core/auth/desktop-auth.ts';
import type { LocalIdentity } from '../../../core/session/local-identity.ts';
import type { ClaimedJob } from './claimed-job.ts';
import { createRunSummaryReader } from './run-summary-reader.ts';

const App = z.object({ appId: z.string() });

/** Says what a claimed run tests: as the server tells it, or else as far as the scenario does. */
export async function describeTask(
  auth: Pick<DesktopAuth, 'createWorkerRunSummaryAccess'>,
  { serverUrl, userId }: LocalIdentity,
  { projectId, runId, scenario }: ClaimedJob,
  signal: AbortSignal,
): Promise<WorkerTask | undefined> {
  const account = { serverUrl, userId };
  const summary = await readSummary().catch(() => null);
  // The scenario is unchecked here, so an `appId` that is missing or no string becomes null.
  const known = summary ?? {
    projectId,
    runId,
    testCaseId: null,
    testCaseTitle: null,
    appId: App.safeParse(scenario).data?.appId ?? null,
    appVersion: null,
    scenarioVersion: null,
  };
  // The account is spread last, so its server and user win over any in the summary.
  return WorkerTask.safeParse({ ...known, ...account }).data;

  async function readSummary() {
    const access = auth.createWorkerRunSummaryAccess(account, signal, createRunSummaryReader);
    try {
      // Without `await`, `dispose` would run before the read had finished.
      return await access.read({ projectId, runId });
    } finally {
      access.dispose();
    }
  }
}
