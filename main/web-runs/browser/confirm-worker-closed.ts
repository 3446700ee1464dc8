import { setTimeout as wait } from 'node:timers/promises';
import type { BrowserWorkerPlan } from './browser-worker-plan.ts';
import { awaitOwnedProcessGone, killOwnedProcess } from './process-ownership.ts';
import { assertConfirmed } from './processes/cleanup-unconfirmed.ts';
import { readWorkerReceipt, writeWorkerReceipt } from './worker-plan-files.ts';
import type { BrowserWorkerReceipt } from './worker-records.ts';

/** Kills the browser that an ended worker has left, as its receipt tells, and proves that nothing is left. */
export async function confirmWorkerClosed(plan: BrowserWorkerPlan): Promise<BrowserWorkerReceipt> {
  if (plan.process) await awaitOwnedProcessGone(plan.process);
  if (!plan.launchAllowed) await writeWorkerReceipt(plan, 'CLOSED', null);

  const { phase, browser, endReason } = await readSettledReceipt(plan);
  if (phase === 'WAITING') await writeWorkerReceipt(plan, 'CLOSED', null, endReason);
  else if (phase !== 'CLOSED') {
    assertConfirmed(browser !== null);
    await killOwnedProcess(browser);
    await writeWorkerReceipt(plan, 'CLOSED', browser, endReason);
  }

  const final = await readReceipt(plan);
  assertConfirmed(final.phase === 'CLOSED');
  if (final.browser) await awaitOwnedProcessGone(final.browser);
  return final;
}

/** Waits for a launch that has lost its worker, as its gate may still be about to name the browser. */
async function readSettledReceipt(plan: BrowserWorkerPlan): Promise<BrowserWorkerReceipt> {
  const deadline = performance.now() + 15_000;
  for (;;) {
    const receipt = await readReceipt(plan);
    const isSettled = !plan.execGate || receipt.phase !== 'STARTING' || receipt.browser !== null;
    if (isSettled || performance.now() >= deadline) return receipt;
    await wait(25);
  }
}

async function readReceipt(plan: BrowserWorkerPlan): Promise<BrowserWorkerReceipt> {
  const receipt = await readWorkerReceipt(plan);
  assertConfirmed(receipt !== null);
  return receipt;
}
