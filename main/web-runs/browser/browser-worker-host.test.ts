import { fork } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { findWebRunBrowser } from '../../../dev/shell/chromium/find-web-run-browser.ts';
import { openTemporaryFolder } from '../../core/storage/temporary-folder.fixture.ts';
import { startBrowserWorker } from './browser-worker-host.ts';
import { AuthorityBudget, BrowserWorkerPlan } from './browser-worker-plan.ts';
import { awaitNothingMarked } from './process-ownership.ts';
import { currentSystem } from './processes/current-system.ts';
import { reclaimPlan, removeAbandonedPlans } from './reclaim-browser-worker.ts';
import {
  createBrowserWorkerPlan,
  readWorkerReceipt,
  removeWorkerPlanDirectory,
} from './worker-plan-files.ts';
import { ReceiptPhase } from './worker-records.ts';

const workerEntry = join(import.meta.dirname, '../../web-browser-worker.ts');
const phases: string[] = ReceiptPhase.options;
const executablePath = findWebRunBrowser() ?? '';

function openRoot(): string {
  const { folder, [Symbol.dispose]: remove } = openTemporaryFolder();
  onTestFinished(remove);
  // A user's name may stand in the path, and a shell reads it.
  return join(folder.path, '$USER\'s "workers"');
}

async function startRun({ entry = workerEntry, signal = new AbortController().signal } = {}) {
  const plan = await createBrowserWorkerPlan(openRoot());
  const journal: string[] = [];
  let budget: AuthorityBudget | undefined = { remainingMs: 15_000, reason: 'EXECUTION_LEASE_EXPIRED' };
  const run = startBrowserWorker(
    {
      entry,
      plan,
      registered: () => void journal.push('registered'),
      authorityBudget: () => AuthorityBudget.parse(budget),
      allowLaunch: () => void journal.push('allowed'),
    },
    {
      browser: { executablePath },
      timeoutMs: 15_000,
      overallTimeoutMs: 60_000,
      proxy: { server: 'http://127.0.0.1:9/', username: 'nobody', password: 'nothing' },
    },
    signal,
  );
  const setBudget = (next: typeof budget) => {
    budget = next;
  };
  return { plan, run, journal, setBudget };
}

test('a run gets a browser of its own, and ends with it', async () => {
  const { plan, run, journal } = await startRun();
  const { endpoint, owner } = await run.ready;
  expect(journal).toEqual(['registered', 'allowed']);
  const commandLine = await currentSystem().readCommandLine(owner.pid);
  expect(commandLine).toContain(plan.browserNonce);
  const browser = await chromium.connect(endpoint);
  const page = await browser.newPage();
  await page.setContent('<h1>Hello</h1>');
  expect(await page.locator('h1').innerText()).toBe('Hello');

  await run.close();
  expect([browser.isConnected(), run.expiryReason()]).toEqual([false, null]);
  await awaitNothingMarked([plan.nonce, plan.browserNonce], 0);
  await removeWorkerPlanDirectory(plan);
});

test('a run whose authority is over loses its browser', async () => {
  const { run, setBudget } = await startRun();
  await run.ready;
  setBudget({ remainingMs: 0, reason: 'RUN_TIMEOUT' });
  await vi.waitFor(() => expect(run.signal.reason).toMatchObject({ code: 'RUN_TIMEOUT' }));
  await run.close();
  expect(run.expiryReason()).toBe('RUN_TIMEOUT');
});

test('a worker that cannot be had leaves nothing to recover', async () => {
  const { plan, run, journal } = await startRun({ entry: '/nowhere/web-browser-worker.js' });
  await expect(run.ready).rejects.toThrow('BROWSER_UNAVAILABLE');
  await run.close();
  const stopped = await startRun({ signal: AbortSignal.abort() });
  await expect(stopped.run.ready).rejects.toThrow('EXECUTION_ENDED');
  await stopped.run.close();
  expect([...journal, ...stopped.journal]).toEqual([]);
  await removeWorkerPlanDirectory(plan);
});

type Victim = 'main' | 'worker' | 'browser';

test.skipIf(process.platform === 'win32').each<{
  phase: ReceiptPhase;
  killed: Victim[];
  isFolderLost?: boolean;
}>([
  { phase: 'WAITING', killed: ['main'] },
  { phase: 'EXECUTABLE', killed: ['main', 'worker'] },
  { phase: 'READY', killed: ['main'] },
  { phase: 'READY', killed: ['worker'] },
  { phase: 'READY', killed: ['browser', 'worker', 'main'] },
  { phase: 'READY', killed: ['worker', 'main'], isFolderLost: true },
])('the next start finds nothing of a run that lost its $killed at $phase', async (given) => {
  const { phase, killed, isFolderLost } = given;
  const root = openRoot();
  const journal = `${root}.json`;
  const main = fork(join(import.meta.dirname, 'left-run.fixture.ts'), [
    root,
    journal,
    workerEntry,
    executablePath,
  ]);
  const exited = once(main, 'exit');
  await once(main, 'message');
  const readPlan = () => BrowserWorkerPlan.parse(JSON.parse(readFileSync(journal, 'utf8')));
  const receipt = await vi.waitFor(
    async () => {
      const found = await readWorkerReceipt(readPlan());
      // A phase that passes quickly may be over already.
      expect(phases.indexOf(found?.phase ?? '')).toBeGreaterThanOrEqual(phases.indexOf(phase));
      return found;
    },
    { interval: 5 },
  );
  const { process: worker } = readPlan();
  const pids = { main: main.pid, worker: worker?.pid, browser: receipt?.browser?.pid };
  for (const victim of killed) process.kill(pids[victim] ?? 0, 'SIGKILL');
  if (!killed.includes('main')) main.send('close');
  await exited;

  const plan = readPlan();
  if (isFolderLost) rmSync(plan.directory, { recursive: true });
  await reclaimPlan(plan);
  await removeAbandonedPlans(root);
  expect(existsSync(root)).toBe(false);
  const groups = [worker?.pid, receipt?.browser?.pid];
  // What has ended stays in the table until somebody looks at how it ended.
  await vi.waitFor(async () => {
    const table = await currentSystem().listProcesses();
    expect(table.filter(({ groupId }) => groups.includes(groupId ?? 0))).toEqual([]);
  });
});
