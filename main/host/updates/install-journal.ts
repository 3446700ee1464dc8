import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import { replaceFile } from '../../core/storage/durable-file.ts';

/** One installation on its way: from the old version's last moment to the new version's first. */
const PendingInstall = z.object({
  version: z.string(),
  /** Path of the installed bundle. */
  appPath: z.string(),
  /** The new version writes this file once it has started. */
  ack: z.string(),
  /** Where the former bundle is kept. */
  backup: z.string(),
});
type PendingInstall = z.infer<typeof PendingInstall>;

/** Of the user data; holds the journal, and the install script with its log. */
export const updatesFolder = (userData: string) => join(userData, 'updates');
export const journalPath = (userData: string) => join(updatesFolder(userData), 'pending.json');

export function writePendingInstall(userData: string, pending: PendingInstall): void {
  replaceFile(journalPath(userData), Buffer.from(JSON.stringify(pending)), { flush: true });
}

export async function readPendingInstall(userData: string): Promise<PendingInstall> {
  return PendingInstall.parse(JSON.parse(await readFile(journalPath(userData), 'utf8')));
}
