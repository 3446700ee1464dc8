import type { z } from 'zod';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { SecureJsonStore } from '../../core/storage/secure-json-store.ts';
import { isSameRecord } from '../run/ensure.ts';

/**
 * One record in an encrypted file. It is only saved if the file still holds what its writer expects. After the first
 * fault nothing is read or written any more, as a file in doubt can't tell what a run may do next.
 */
export class JournalFile<Row> {
  readonly #store: SecureJsonStore;
  readonly #schema: z.ZodType<Row>;
  #isPoisoned = false;

  constructor(store: SecureJsonStore, schema: z.ZodType<Row>) {
    this.#store = store;
    this.#schema = schema;
  }

  read(): Row | null {
    return this.#guard(() => this.#load());
  }

  save(expected: Row | null, next: Row): void {
    this.#guard(() => {
      if (!isSameRecord(this.#load(), expected)) throw new Error('JOURNAL_CHANGED');
      const record = this.#schema.parse(next);
      this.#store.save(record);
      if (!isSameRecord(this.#load(), record)) throw new Error('JOURNAL_NOT_WRITTEN');
    });
  }

  /**
   * Allows reading and writing again after a fault, and removes a record that can't be read. Does nothing while the
   * keychain is locked, as the record may be sound.
   */
  renew(): void {
    if (!this.#store.available()) return;
    try {
      this.#load();
    } catch {
      this.#store.clear();
    }
    this.#isPoisoned = false;
  }

  /**
   * Tries the file again after a fault: a disk may only have been full for a moment. One that nobody can understand is
   * put aside.
   */
  retry(): void {
    this.#isPoisoned = false;
    try {
      this.#store.read(this.#schema);
    } catch {
      // The keychain may be locked; whoever reads next hears of it.
    }
  }

  assertSound(): void {
    if (this.#isPoisoned) throw new DiscoveryContractError('STORAGE_FAILED');
  }

  #load(): Row | null {
    if (!this.#store.available()) throw new Error('KEYCHAIN_UNAVAILABLE');
    return this.#store.hasValue() ? this.#schema.parse(this.#store.load()) : null;
  }

  #guard<Result>(operation: () => Result): Result {
    this.assertSound();
    try {
      return operation();
    } catch (cause) {
      this.#isPoisoned = true;
      throw new DiscoveryContractError('STORAGE_FAILED', [], { cause });
    }
  }
}
