import { setTimeout as wait } from 'node:timers/promises';
import { AuthorityBudgetLease } from '../authority-budget-lease.ts';
import { assertConfirmed } from '../processes/cleanup-unconfirmed.ts';
import { readExecConfig, readExecPermit, writeExecRequest } from './gate-files.ts';
import { gateKeyVariable } from './gate-key-variable.ts';
import { isWorkerAlive, verifyGateProcess } from './verify-gate-process.ts';

const permitWithinMs = 10_000;

/**
 * Settles once the process that started this one may become the browser of a run, and fails otherwise. That process is
 * recorded first, so that no browser runs which nobody could end.
 */
export async function runExecGate(directory: string | undefined): Promise<void> {
  const key = process.env[gateKeyVariable];
  delete process.env[gateKeyVariable];
  if (!key || !directory) throw new Error('GATE_UNAVAILABLE');

  const { plan, worker } = await readExecConfig(directory, key);
  const browser = await verifyGateProcess(plan.browserNonce, worker);
  const lease = new AuthorityBudgetLease(() => {});
  try {
    const id = lease.request();
    assertConfirmed(id !== null);
    await writeExecRequest(plan, { id, browser });
    const deadline = performance.now() + permitWithinMs;
    while (performance.now() < deadline) {
      // Without the process that was to become the browser, this one would be all that remains of the launch.
      if (process.ppid !== browser.pid) throw new Error('LAUNCH_ENDED');
      if (!(await isWorkerAlive(worker))) throw new Error('WORKER_ENDED');
      const budget = await readExecPermit(plan, { id, browser });
      if (budget) {
        if (!lease.accept(id, budget)) throw new Error('GATE_EXPIRED');
        // Looking at the worker takes a while, and the permission must still hold after that.
        if (!(await isWorkerAlive(worker))) throw new Error('WORKER_ENDED');
        lease.assertActive();
        return;
      }
      await wait(25);
    }
    throw new Error('GATE_TIMEOUT');
  } finally {
    lease.dispose();
  }
}
