import { setTimeout as wait } from 'node:timers/promises';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { BrowserLaunchRequest } from './browser-launch-request.ts';
import type { BrowserWorkerBinding } from './browser-worker-binding.ts';
import { BrowserWorkerPlan } from './browser-worker-plan.ts';
import type { OwnedProcessIdentity } from './owned-process-identity.ts';
import { assertPreviousMainGone, isOwnedProcessGone, killOwnedProcess } from './process-ownership.ts';
import { confirm } from './processes/cleanup-unconfirmed.ts';
import { readWorkerReceipt, writeWorkerReceipt } from './worker-plan-files.ts';
import type { BrowserWorkerReceipt, EndReason } from './worker-records.ts';

/** The browser of one run, with the process that guards it. */
export type BrowserWorkerHandle = {
  ready: Promise<{ endpoint: string; owner: OwnedProcessIdentity }>;
  /** Settles once nothing of the run is left running, and fails when that cannot be proven. */
  close(): Promise<void>;
  /** Fires when the run's time is over, with the reason as a `LocalWebBoundaryError`. */
  signal: AbortSignal;
  expiryReason(): EndReason;
};

export function startBrowserWorker(
  _binding: BrowserWorkerBinding,
  _launch: BrowserLaunchRequest,
  _signal: AbortSignal,
): BrowserWorkerHandle {
  // Until the worker's own program exists, no browser can be had.
  throw new LocalWebBoundaryError('BROWSER_UNAVAILABLE');
}

/** Where there are no process groups, recorded processes that are gone have to do. */
const isGone = (identity: OwnedProcessIdentity) => isOwnedProcessGone(identity, process.platform === 'win32');

/** Kills the browser that an ended worker has left, as its receipt tells, and proves that nothing is left. */
export async function confirmWorkerClosed(plan: BrowserWorkerPlan): Promise<BrowserWorkerReceipt> {
  confirm(!plan.process || (await isGone(plan.process)));
  if (!plan.launchAllowed) await writeWorkerReceipt(plan, 'CLOSED', null);

  const { phase, browser, endReason } = await readSettledReceipt(plan);
  if (phase === 'WAITING') await writeWorkerReceipt(plan, 'CLOSED', null, endReason);
  else if (phase !== 'CLOSED') {
    confirm(browser !== null);
    await killOwnedProcess(browser);
    await writeWorkerReceipt(plan, 'CLOSED', browser, endReason);
  }

  const final = await readReceipt(plan);
  confirm(final.phase === 'CLOSED' && (!final.browser || (await isGone(final.browser))));
  return final;
}

/** Waits for what a worker has left to be recorded: its gate may be about to name the browser. */
async function readSettledReceipt(plan: BrowserWorkerPlan): Promise<BrowserWorkerReceipt> {
  const deadline = performance.now() + 15_000;
  for (;;) {
    const receipt = await readReceipt(plan);
    const isOpen = plan.execGate && receipt.phase === 'STARTING' && !receipt.browser;
    if (!isOpen || performance.now() >= deadline) return receipt;
    await wait(25);
  }
}

async function readReceipt(plan: BrowserWorkerPlan): Promise<BrowserWorkerReceipt> {
  const receipt = await readWorkerReceipt(plan);
  confirm(receipt !== null);
  return receipt;
}

/** Waits for a worker that an earlier process of the application has left, which ends by itself. */
export async function reclaimBrowserWorker(plan: BrowserWorkerPlan): Promise<void> {
  const { process: worker } = BrowserWorkerPlan.parse(plan);
  confirm(worker !== null);
  await assertPreviousMainGone(worker);
  const deadline = performance.now() + 26_000;
  while (!(await isGone(worker))) {
    confirm(performance.now() < deadline);
    await wait(100);
  }
  await confirmWorkerClosed(plan);
}
