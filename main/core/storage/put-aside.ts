import { closeSync, lstatSync, openSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { changeHeldFileSync } from './held-file.ts';

const tries = 5;
const pauseMs = 40;
/** How the system refuses one file. Others, as for too many open files, say nothing about the file itself. */
const refusals = ['EACCES', 'EBUSY', 'EIO', 'EISDIR', 'ELOOP', 'EPERM'];

const asideSuffix = '.unreadable';

/**
 * Moves a file that nobody can understand out of the way, so that what needs it can begin anew. A `mark` tells whose it
 * was.
 */
export function putAside(path: string, mark = ''): void {
  removeAside(`${path}${mark}`);
  changeHeldFileSync(() => renameSync(path, `${path}${mark}${asideSuffix}`));
}

export function removeAside(path: string): void {
  rmSync(`${path}${asideSuffix}`, { recursive: true, force: true });
}

/** Removes what was put aside in the folder; of each file, `isGone` gets the name with its mark. */
export function removeAllAside(folder: string, isGone: (name: string) => boolean = () => true): void {
  for (const name of readdirSync(folder)) {
    if (name.endsWith(asideSuffix) && isGone(name.slice(0, -asideSuffix.length)))
      rmSync(join(folder, name), { recursive: true, force: true });
  }
}

/** The content of a file, or `undefined` where the system refuses it for good. */
export function readPatiently(path: string): Buffer | undefined {
  return tryPatiently(path, () => readFileSync(path));
}

/** Whether the system lets nobody read and write the file, for good. */
export function isRefused(path: string): boolean {
  return tryPatiently(path, () => closeSync(openSync(path, 'r+')) ?? true) === undefined;
}

/** A virus scanner or a backup holds a file for a moment only. */
function tryPatiently<Result>(path: string, use: () => Result): Result | undefined {
  for (let left = tries; ; left -= 1) {
    try {
      return use();
    } catch (error) {
      if (!refusals.includes((error as NodeJS.ErrnoException).code ?? '')) throw error;
      if (left === 1 || lstatSync(path).isDirectory()) return undefined;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pauseMs);
    }
  }
}
