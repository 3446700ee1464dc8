import { randomUUID } from 'node:crypto';
import {
  closeSync,
  existsSync,
  fsyncSync,
  lstatSync,
  openSync,
  readdirSync,
  renameSync,
  rmSync,
  truncateSync,
  unlinkSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { changeHeldFileSync } from './held-file.ts';

const temporarySuffix = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}\.tmp$/;

/** Readers see the old or the new content, never a mix; `flush` makes it survive a power loss too. */
export function replaceFile(path: string, bytes: Uint8Array, { flush }: { flush: boolean }): void {
  const temporary = `${path}.${randomUUID()}.tmp`;
  try {
    writeFileSync(temporary, bytes, { flag: 'wx', mode: 0o600, flush });
    changeHeldFileSync(() => renameSync(temporary, path));
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}

export function writeFileDurably(path: string, bytes: Uint8Array): void {
  if (!existsSync(dirname(path))) throw new Error('JOURNAL_DIRECTORY_UNAVAILABLE');
  replaceFile(path, bytes, { flush: true });
  flushFolder(dirname(path));
}

/** Refuses a symbolic link and a folder. Of a file with a second name, as backups make it, only this name goes. */
export function unlinkDurably(path: string): void {
  const status = lstatSync(path, { throwIfNoEntry: false });
  if (status) {
    if (!status.isFile()) throw new Error('JOURNAL_FILE_UNSAFE');
    try {
      changeHeldFileSync(() => unlinkSync(path));
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
    }
  }
  flushFolder(dirname(path));
}

/**
 * Removes a file, or empties it where its folder is read-only or another program holds it open. Under a second name it
 * is somebody's backup, which stays whole.
 */
export function removeOrEmpty(path: string, remove: () => void): void {
  try {
    remove();
  } catch (error) {
    const isHeld = ['EACCES', 'EBUSY', 'EPERM'].includes((error as NodeJS.ErrnoException).code ?? '');
    if (!isHeld || lstatSync(path).nlink > 1) throw error;
    truncateSync(path);
  }
}

/** Removes what killed writes of the file at `path` have left beside it. */
export function sweepTempFiles(path: string): void {
  const prefix = `${basename(path)}.`;
  for (const name of readdirSync(dirname(path))) {
    if (name.startsWith(prefix) && temporarySuffix.test(name.slice(prefix.length))) {
      unlinkDurably(join(dirname(path), name));
    }
  }
}

function flushFolder(folder: string): void {
  // Windows refuses to flush a folder and makes a rename durable by itself.
  if (process.platform === 'win32') return;
  const descriptor = openSync(folder, 'r');
  try {
    fsyncSync(descriptor);
  } finally {
    closeSync(descriptor);
  }
}
