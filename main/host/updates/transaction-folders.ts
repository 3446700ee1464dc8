import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { type MacTools, runTool } from './mac-tools.ts';

/** Begins the name of the folder, beside the installed bundle, in which one update is prepared. */
export const transactionPrefix = '.vostrel-update-';
const dayMs = 24 * 60 * 60_000;

/**
 * Frees what earlier updates have left: archives, and the versions before them. After a day without change no
 * install script needs a folder any more, not even that of another user of this computer.
 */
export async function removeFormerTransactions(tools: MacTools, folder: string): Promise<void> {
  for (const name of await readdir(folder)) {
    if (!name.startsWith(transactionPrefix)) continue;
    const path = join(folder, name);
    try {
      const { mtimeMs } = await stat(path);
      if (mtimeMs < Date.now() - dayMs) await runTool(tools.rm, '-rf', path);
    } catch {
      // It may belong to another user; the new update does not depend on it.
    }
  }
}
