import { extname, join } from 'node:path';
import { Uuid } from '../shared/contracts/primitives.ts';
import { runOwnerArgument } from './web-runs/browser/process-ownership.ts';
import { BrowserWorker } from './web-runs/browser/worker/browser-worker.ts';

/** Guards the browser of one web test run. The main process starts it, and talks to it over their channel. */
const prefix = runOwnerArgument('');
const owner = process.argv.find((argument) => argument.startsWith(prefix));
const nonce = Uuid.parse(owner?.slice(prefix.length));
if (!process.connected) process.exit(1);

const worker = new BrowserWorker({
  nonce,
  gateScript: join(import.meta.dirname, `web-browser-exec-gate${extname(import.meta.filename)}`),
  loadDriver: () => import('playwright-core'),
  send(message) {
    if (process.connected) process.send?.(message, () => {});
  },
  exit: (status) => process.exit(status),
});
process.on('message', (message) => worker.receive(message));
process.on('disconnect', () => worker.end());
for (const signal of ['SIGTERM', 'SIGHUP', 'SIGINT'] as const) process.on(signal, () => worker.end());
