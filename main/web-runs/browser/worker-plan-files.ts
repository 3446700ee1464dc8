/*
 * Makes the private folder of a browser run, keeps the worker's receipt in it and removes it in
 * the end. Creation writes a sealed intent first; every later read or write of the receipt checks
 * that intent against the plan, so a plan cannot be used on another's folder. The key stays in the
 * plan object and is not written into the intent or the receipt. Failed checks throw, while a
 * receipt not yet written reads as `null`.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { lstat, mkdir, mkdtemp, readdir, rm, rmdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import { changeHeldFile } from '../../core/storage/held-file.ts';
import { BrowserWorkerPlan } from './browser-worker-plan.ts';
import { isSameProcess, type OwnedProcessIdentity } from './owned-process-identity.ts';
import { assertConfirmed } from './processes/cleanup-unconfirmed.ts';
import {
  assertPrivateFolder,
  checkPlanDirectory,
  readSealedFile,
  type SealedFileName,
  writeSealedFile,
} from './sealed-files.ts';
import { BrowserWorkerReceipt, type EndReason, type ReceiptPhase, WorkerIntent } from './worker-records.ts';

/** In the order of their removal: what tells whose the folder is goes last. */
const planFiles = [
  'exec-permit.json',
  'exec-request.json',
  'exec-config.json',
  'launch.sh',
  'receipt.json',
  'intent.json',
];

/** Marks the processes of a run to come, and makes the folder in which they leave each other notes. */
export async function createBrowserWorkerPlan(root?: string): Promise<BrowserWorkerPlan> {
  const parent = root ?? tmpdir();
  assertConfirmed(isAbsolute(parent));
  if (root !== undefined) {
    // An existing folder keeps its mode here, so `assertPrivateFolder` has to look at it
    // afterwards. The shared temporary folder is not checked, as `mkdtemp` makes a private one
    // inside it.
    await mkdir(root, { recursive: true, mode: 0o700 });
    await assertPrivateFolder(root);
  }
  // Two marks let the end of the worker and that of its browser be awaited separately. `process`
  // stays `null` until the worker runs and its identity is known.
  const plan = BrowserWorkerPlan.parse({
    schemaVersion: 1,
    nonce: randomUUID(),
    browserNonce: randomUUID(),
    receiptKey: randomBytes(32).toString('hex'),
    directory: await mkdtemp(join(parent, 'vostrel-web-browser-')),
    process: null,
    launchAllowed: false,
    execGate: process.platform !== 'win32',
  });
  const { nonce, browserNonce, execGate } = plan;
  await writeSealedFile(plan, 'intent.json', { schemaVersion: 1, nonce, browserNonce, execGate });
  return plan;
}

/** Proves that a folder is the plan's before anything else in it is believed or changed. */
export async function verifyWorkerIntent(plan: BrowserWorkerPlan): Promise<void> {
  const intent = WorkerIntent.parse(await readSealedFile(plan, 'intent.json'));
  assertConfirmed(
    intent.nonce === plan.nonce &&
      intent.browserNonce === plan.browserNonce &&
      intent.execGate === plan.execGate,
  );
}

/**
 * Replaces the previous receipt as a whole. The order of phases is not checked here, but a phase
 * that needs a browser throws without one, before anything is written.
 */
export async function writeWorkerReceipt(
  plan: BrowserWorkerPlan,
  phase: ReceiptPhase,
  browser: OwnedProcessIdentity | null,
  endReason: EndReason = null,
): Promise<void> {
  const { nonce, browserNonce } = BrowserWorkerPlan.parse(plan);
  await verifyWorkerIntent(plan);
  const receipt = { schemaVersion: 1, nonce, browserNonce, phase, browser, endReason };
  await writeSealedFile(plan, 'receipt.json', BrowserWorkerReceipt.parse(receipt));
}

/** `null` before the first receipt. */
export async function readWorkerReceipt(plan: BrowserWorkerPlan): Promise<BrowserWorkerReceipt | null> {
  const { nonce, browserNonce, process: worker } = BrowserWorkerPlan.parse(plan);
  await verifyWorkerIntent(plan);
  // Only a missing file means that there is no receipt; a damaged one throws further down.
  if (!(await hasPlanFile(plan, 'receipt.json'))) return null;
  const receipt = BrowserWorkerReceipt.parse(await readSealedFile(plan, 'receipt.json'));
  assertConfirmed(receipt.nonce === nonce && receipt.browserNonce === browserNonce);
  // A recorded browser must name this plan's worker as its main process. That can only be compared
  // once both are known.
  assertConfirmed(!receipt.browser || !worker || isSameProcess(receipt.browser.mainProcess, worker));
  return receipt;
}

/** Removes the plan's folder, or nothing at all when there is something in it that no plan puts there. */
export async function removeWorkerPlanDirectory(plan: BrowserWorkerPlan): Promise<void> {
  const { directory } = plan;
  if (!(await exists(directory))) return;
  await checkPlanDirectory(plan);
  const names = await readdir(directory);
  assertConfirmed(names.every((name) => planFiles.includes(name)));
  // An earlier removal may have stopped after deleting the intent, which goes last, and before
  // deleting the folder. Then there is nothing left to verify.
  if (names.includes('intent.json')) await verifyWorkerIntent(plan);
  // `force` passes over files that this plan never came to write.
  for (const name of planFiles) await changeHeldFile(() => rm(join(directory, name), { force: true }));
  await changeHeldFile(() => rmdir(directory));
}

export const hasPlanFile = ({ directory }: BrowserWorkerPlan, name: SealedFileName) =>
  exists(join(directory, name));

async function exists(path: string): Promise<boolean> {
  try {
    // `lstat` also finds a link whose target is gone, which `stat` would report as missing.
    await lstat(path);
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return false;
    // Any other failure leaves open whether the path exists, so it must not pass for absence.
    throw error;
  }
}
