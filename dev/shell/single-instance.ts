import { mkdirSync, readFileSync, watch, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

/**
 * Lets one process at a time have what belongs to a folder. SQLite's file lock is taken at once and ends with
 * its process, however that ends, which a file with a process number does not.
 */
export class SingleInstance {
  isFirst = false;
  #callFile: string;
  #lock: DatabaseSync;
  #isListening = false;

  constructor(folder: string) {
    mkdirSync(folder, { recursive: true });
    this.#callFile = join(folder, 'call');
    this.#lock = new DatabaseSync(join(folder, 'lock'), { timeout: 0 });
    this.take();
  }

  /** Brings the first process forward. */
  callFirst(): void {
    writeFileSync(this.#callFile, String(process.pid));
  }

  onCall(listener: () => void): void {
    if (this.#isListening) return;
    this.#isListening = true;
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

  take(): boolean {
    try {
      if (!this.isFirst) this.#lock.exec('BEGIN EXCLUSIVE');
      this.isFirst = true;
    } catch {
      // Another process has it.
    }
    return this.isFirst;
  }

  release(): void {
    if (this.isFirst) this.#lock.exec('ROLLBACK');
    this.isFirst = false;
  }
}
