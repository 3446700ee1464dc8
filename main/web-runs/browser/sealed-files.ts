import { createHmac, randomUUID, timingSafeEqual } from 'node:crypto';
import { lstat, open, readdir, readFile, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { changeHeldFile } from '../../core/storage/held-file.ts';
import type { BrowserWorkerPlan } from './browser-worker-plan.ts';
import { assertConfirmed } from './processes/cleanup-unconfirmed.ts';
import { SealedFile } from './worker-records.ts';

export type SealedFileName =
  'intent.json' | 'receipt.json' | 'exec-config.json' | 'exec-request.json' | 'exec-permit.json';

/** Where a plan's files lie, and what seals them. */
export type PlanFolder = Pick<BrowserWorkerPlan, 'directory' | 'receiptKey'>;

const isWindows = process.platform === 'win32';
const largestFileBytes = 524_288;
const writing = '.write-';

/** Refuses a folder that anybody but this user may look into or have put there. */
export async function assertPrivateFolder(path: string): Promise<void> {
  const status = await lstat(path);
  assertConfirmed(status.isDirectory());
  if (isWindows) return;
  assertConfirmed(status.uid === process.getuid?.() && (status.mode & 0o077) === 0);
}

export const checkPlanDirectory = ({ directory }: Pick<PlanFolder, 'directory'>) =>
  assertPrivateFolder(directory);

/** Others find the old file or the new one, never a part. */
export async function writeSealedFile(plan: PlanFolder, name: SealedFileName, value: unknown): Promise<void> {
  await checkPlanDirectory(plan);
  const payload = JSON.stringify(value);
  const sealed = JSON.stringify({ payload, mac: seal(plan, payload).toString('hex') });
  const temporary = join(plan.directory, `${writing}${randomUUID()}`);
  await writeNewFile(temporary, sealed, 0o600);
  await changeHeldFile(() => rename(temporary, join(plan.directory, name)));
  await flushFolder(plan.directory);
}

/** Removes what a process that was killed while it wrote has left. Nobody may write any more. */
export async function removeUnfinishedWrites({ directory }: Pick<PlanFolder, 'directory'>): Promise<void> {
  const names = await readdir(directory).catch(() => []);
  for (const name of names)
    if (name.startsWith(writing)) await changeHeldFile(() => rm(join(directory, name)));
}

export async function readSealedFile(plan: PlanFolder, name: SealedFileName): Promise<unknown> {
  await checkPlanDirectory(plan);
  const path = join(plan.directory, name);
  const status = await lstat(path);
  assertConfirmed(status.isFile() && status.size <= largestFileBytes);
  assertConfirmed(isWindows || (status.mode & 0o077) === 0);
  const { payload, mac } = SealedFile.parse(JSON.parse(await changeHeldFile(() => readFile(path, 'utf8'))));
  assertConfirmed(timingSafeEqual(Buffer.from(mac, 'hex'), seal(plan, payload)));
  return JSON.parse(payload);
}

export async function writeNewFile(path: string, text: string, mode: number): Promise<void> {
  const file = await open(path, 'wx', mode);
  try {
    await file.writeFile(text);
    await file.sync();
  } finally {
    await file.close();
  }
}

export async function flushFolder(path: string): Promise<void> {
  // Windows refuses to flush a folder and makes a rename durable by itself.
  if (isWindows) return;
  const folder = await open(path, 'r');
  try {
    await folder.sync();
  } finally {
    await folder.close();
  }
}

function seal({ receiptKey }: PlanFolder, payload: string): Buffer {
  return createHmac('sha256', Buffer.from(receiptKey, 'hex')).update(payload).digest();
}
