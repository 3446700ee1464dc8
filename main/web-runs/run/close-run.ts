import type { LocalTargetCleanup } from '../../../shared/contracts/web-runs/web-run-protocol.ts';
import { removeBrowserProfile } from '../browser/browser-profile.ts';
import { assertPreviousMainGone, killOwnedProcess } from '../browser/process-ownership.ts';
import { assertConfirmed } from '../browser/processes/cleanup-unconfirmed.ts';
import { reclaimPlan, removeAbandonedPlans } from '../browser/reclaim-browser-worker.ts';
import { removeUnfinishedWrites } from '../browser/sealed-files.ts';
import { removeWorkerPlanDirectory } from '../browser/worker-plan-files.ts';
import { releaseLocalTarget } from '../execution/active-local-targets.ts';
import type { LocalTargetIdentity, WebRunJournal } from '../journal/web-run-journal.ts';
import type { WebRunJournalEntry } from '../journal/web-run-journal-file.ts';
import type { confirmLocalTargetCleanup } from '../service-client/confirm-local-target-cleanup.ts';
import { RejectedRequestError } from '../service-client/rejected-request-error.ts';

export type CloseRunOptions = {
  journal: WebRunJournal;
  cleanup: typeof confirmLocalTargetCleanup;
  browserWorkerDirectory: string;
  browserProfileDirectory: string;
  /** An earlier process of the application began the run. */
  isAbandoned: boolean;
};

/**
 * Closes the journal's run, if there is one: proves that nothing of it is left, tells the service, and removes its
 * files. Each step that is done stays done when a later one fails.
 */
export async function closeRun(options: CloseRunOptions): Promise<void> {
  const { journal, browserWorkerDirectory, browserProfileDirectory, isAbandoned } = options;
  const entry = journal.current();
  if (entry) await confirmCleanup(entry, options);
  // A crash may have come between a plan and its record, so the journal need not name all that there are.
  if (isAbandoned) await removeAbandonedPlans(browserWorkerDirectory);
  else if (entry?.browserWorker) {
    await removeUnfinishedWrites(entry.browserWorker);
    await removeWorkerPlanDirectory(entry.browserWorker);
  }
  // A killed browser may hold its profile for another moment; then it goes after the next run.
  await removeBrowserProfile(browserProfileDirectory).catch(() => {});
  if (entry) journal.confirmed(entry.request.idempotencyKey);
}

async function confirmCleanup(
  entry: WebRunJournalEntry,
  { journal, cleanup, isAbandoned }: CloseRunOptions,
): Promise<void> {
  const { idempotencyKey: key } = entry.request;
  const identity = journal.identity(entry.serverUrl);
  if (entry.phase === 'RESOURCES_POSSIBLE') {
    await confirmNothingRuns(entry, isAbandoned);
    releaseLocalTarget(identity.localTargetId);
    journal.resourcesClosed(key);
  }
  if (entry.cleanupAcknowledged) return;
  await reportCleanup(entry, identity, cleanup);
  journal.cleanupAcknowledged(key);
}

async function confirmNothingRuns(
  { browserWorker, browserProcess }: WebRunJournalEntry,
  isAbandoned: boolean,
): Promise<void> {
  if (browserWorker) return reclaimPlan(browserWorker);
  // A browser that nobody guards hangs on the process that started it, and ends with it.
  if (isAbandoned && !browserProcess) return;
  assertConfirmed(browserProcess !== null);
  await assertPreviousMainGone(browserProcess);
  await killOwnedProcess(browserProcess);
}

async function reportCleanup(
  { serverUrl, projectId, request, runId, claim }: WebRunJournalEntry,
  { localTargetId, targetProof }: LocalTargetIdentity,
  cleanup: CloseRunOptions['cleanup'],
): Promise<void> {
  const report = (text: LocalTargetCleanup) => cleanup(serverUrl, localTargetId, targetProof, text);
  const about = { projectId, cleanupConfirmed: true as const };
  if (runId && claim) {
    try {
      await report({ kind: 'CLAIMED', ...about, runId, cleanupToken: claim.cleanupToken });
      return;
    } catch (error) {
      // The claim may never have reached the service. It knows the run by the request that created it, too.
      if (!(error instanceof RejectedRequestError && error.status === 403)) throw error;
    }
  }
  await report({ kind: 'UNCLAIMED', ...about, idempotencyKey: request.idempotencyKey });
}
