import { setTimeout as wait } from 'node:timers/promises';
import { AuthorityBudgetLease } from '../authority-budget-lease.ts';
import { confirm } from '../processes/cleanup-unconfirmed.ts';
import { readExecConfig, readExecPermit, writeExecRequest } from './gate-files.ts';
import { gateKeyVariable } from './gate-key-variable.ts';
import { isWorkerAlive, verifyGateProcess } from './verify-gate-process.ts';

const permitWithinMs = 10_000;

/**
 * Settles once the process that started this one may become the browser of a run, and fails otherwise. What it is
 * gets recorded before, so no browser ever runs that nobody knows to end.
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
    confirm(id !== null);
    await writeExecRequest(plan, { id, browser });
    const deadline = performance.now() + permitWithinMs;
    while (performance.now() < deadline) {
      // Nobody is left who could become the browser, and this process would be all that remains of the launch.
      if (process.ppid !== browser.pid) throw new Error('LAUNCH_ENDED');
      if (!(await isWorkerAlive(worker))) throw new Error('WORKER_ENDED');
      const budget = await readExecPermit(plan, { id, browser });
      if (budget) {
        if (!lease.accept(id, budget)) throw new Error('GATE_EXPIRED');
        // The look at the worker takes a while, and both must hold at the end of it.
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
