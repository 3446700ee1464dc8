import { rm } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';
import { BrowserWorkerPlan } from './browser-worker-plan.ts';
import { confirmWorkerClosed } from './confirm-worker-closed.ts';
import { assertPreviousMainGone, awaitNothingMarked, isOwnedProcessGone } from './process-ownership.ts';
import { assertConfirmed } from './processes/cleanup-unconfirmed.ts';
import { browserMs } from './processes/time-limits.ts';
import { readWorkerReceipt } from './worker-plan-files.ts';

/** Longer than a worker takes to end by itself, once the main process is gone. */
const endedWithinMs = browserMs + 1000;

/** Waits for the end of a worker that a run has left, and ends its browser. */
async function reclaimBrowserWorker(plan: BrowserWorkerPlan): Promise<void> {
  const { process: worker } = BrowserWorkerPlan.parse(plan);
  assertConfirmed(worker !== null);
  await assertPreviousMainGone(worker);
  const deadline = performance.now() + endedWithinMs;
  while (!(await isOwnedProcessGone(worker))) {
    assertConfirmed(performance.now() < deadline);
    await wait(100);
  }
  await confirmWorkerClosed(plan);
}

/**
 * Does the same for a plan whose records may be cut off or lost: it waits until no process has a mark of the plan on its
 * command line. Only for a run that has ended, as another may be about to start something.
 */
export async function reclaimPlan(plan: BrowserWorkerPlan): Promise<void> {
  const { process: worker, nonce, browserNonce } = BrowserWorkerPlan.parse(plan);
  if (worker) await assertPreviousMainGone(worker);
  await awaitNothingMarked([nonce], endedWithinMs);
  const receipt = await readWorkerReceipt(plan).catch(() => null);
  // A recorded browser is killed. Whether that worked shows below, whatever else the records lack.
  if (receipt?.browser) await reclaimBrowserWorker(plan).catch(() => {});
  await awaitNothingMarked([browserNonce], endedWithinMs);
}

/** Removes the folders of all plans, with whatever a crash has left in them. Nothing may run any more. */
export async function removeAbandonedPlans(root: string): Promise<void> {
  await rm(root, { recursive: true, force: true, maxRetries: 3 });
}
