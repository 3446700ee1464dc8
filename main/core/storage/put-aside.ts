import { lstatSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';

const tries = 5;
const pauseMs = 40;
/** How the system refuses one file. Others, as for too many open files, say nothing about the file itself. */
const refusals = ['EACCES', 'EBUSY', 'EIO', 'EISDIR', 'ELOOP', 'EPERM'];

const asideSuffix = '.unreadable';

/** Moves a file that nobody can understand out of the way, so that what needs it can begin anew. */
export function putAside(path: string): void {
  removeAside(path);
  renameSync(path, `${path}${asideSuffix}`);
}

export function removeAside(path: string): void {
  rmSync(`${path}${asideSuffix}`, { recursive: true, force: true });
}

/** Removes whatever was put aside in the folder. */
export function removeAllAside(folder: string): void {
  for (const name of readdirSync(folder)) {
    if (name.endsWith(asideSuffix)) rmSync(join(folder, name), { recursive: true, force: true });
  }
}

/**
 * The content of a file, or `undefined` where the system refuses it for good. A virus scanner or a backup holds a file
 * for a moment only.
 */
export function readPatiently(path: string): Buffer | undefined {
  for (let left = tries; ; left -= 1) {
    try {
      return readFileSync(path);
    } catch (error) {
      if (!refusals.includes((error as NodeJS.ErrnoException).code ?? '')) throw error;
      if (left === 1 || lstatSync(path).isDirectory()) return undefined;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pauseMs);
    }
  }
}
