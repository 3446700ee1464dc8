import { replaceFile } from '../../core/storage/durable-file.ts';
import { startBrowserWorker } from './browser-worker-host.ts';
import type { BrowserWorkerPlan } from './browser-worker-plan.ts';
import { createBrowserWorkerPlan } from './worker-plan-files.ts';

/**
 * A main process with one run. It journals the plan as the application does, tells when the browser is ready, and
 * closes the run when it is told to.
 */
const [root = '', journal = '', entry = '', executablePath = ''] = process.argv.slice(2);
let plan = await createBrowserWorkerPlan(root);
const keep = (changes: Partial<BrowserWorkerPlan>) => {
  plan = { ...plan, ...changes };
  replaceFile(journal, Buffer.from(JSON.stringify(plan)), { flush: false });
};
keep({});

const run = startBrowserWorker(
  {
    entry,
    plan,
    registered: (worker) => keep({ process: worker }),
    authorityBudget: () => ({ remainingMs: 15_000, reason: 'EXECUTION_LEASE_EXPIRED' }),
    allowLaunch: () => keep({ launchAllowed: true }),
  },
  {
    browser: { executablePath },
    timeoutMs: 15_000,
    overallTimeoutMs: 60_000,
    proxy: { server: 'http://127.0.0.1:9/', username: 'nobody', password: 'nothing' },
  },
  new AbortController().signal,
);
process.send?.('started');
process.on('message', async () => {
  const result = await run.close().then(
    () => 'closed',
    () => 'unconfirmed',
  );
  process.send?.(result, () => process.exit());
});
await run.ready.then(
  () => process.send?.('ready'),
  () => process.send?.('failed'),
);
