import { mkdirSync, readFileSync, watch, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

/**
 * Lets one process at a time have what belongs to a folder. SQLite's file lock is taken at once and ends with
 * its process, however that ends, which a file with a process number does not.
 */
export class SingleInstance {
  readonly isFirst: boolean;
  #callFile: string;
  #lock: DatabaseSync;

  constructor(folder: string) {
    mkdirSync(folder, { recursive: true });
    this.#callFile = join(folder, 'call');
    this.#lock = new DatabaseSync(join(folder, 'lock'), { timeout: 0 });
    this.isFirst = this.#take();
  }

  /** Brings the first process forward. */
  callFirst(): void {
    writeFileSync(this.#callFile, String(process.pid));
  }

  onCall(listener: () => void): void {
    writeFileSync(this.#callFile, '');
    let lastCaller = '';
    const watcher = watch(this.#callFile, () => {
      const caller = readFileSync(this.#callFile, 'utf8');
      if (caller === '' || caller === lastCaller) return;
      lastCaller = caller;
      listener();
    });
    watcher.unref();
  }

  #take(): boolean {
    try {
      this.#lock.exec('BEGIN EXCLUSIVE');
      return true;
    } catch {
      return false;
    }
  }
}
