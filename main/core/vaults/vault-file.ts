import { z } from 'zod';
import { isDistinct } from '../../../shared/contracts/record-rule.ts';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';

export const longestVault = 100;

type VaultFileOptions<Key, Entry extends Key> = {
  entry: z.ZodType<Entry>;
  /** Equal for entries of which there may be only one. */
  keyOf: (key: Key) => string;
  unavailable: () => Error;
};

/**
 * The entries of one encrypted file. It is read afresh every time, and never overwritten behind a locked keychain, which
 * may open again.
 */
export class VaultFile<Key, Entry extends Key> {
  readonly #store: SecureJsonStore;
  readonly #options: VaultFileOptions<Key, Entry>;

  constructor(store: SecureJsonStore, options: VaultFileOptions<Key, Entry>) {
    this.#store = store;
    this.#options = options;
  }

  read(): Entry[] {
    const { entry, keyOf, unavailable } = this.#options;
    if (!this.#store.available()) throw unavailable();
    const Content = z.strictObject({
      schemaVersion: z.literal(1),
      entries: z
        .array(entry)
        .max(longestVault)
        .refine((entries) => isDistinct(entries.map(keyOf))),
    });
    try {
      return this.#store.read(Content)?.entries ?? [];
    } catch {
      throw unavailable();
    }
  }

  find(key: Key): Entry | undefined {
    const { keyOf } = this.#options;
    return this.read().find((entry) => keyOf(entry) === keyOf(key));
  }

  readOthers(key: Key): Entry[] {
    const { keyOf } = this.#options;
    return this.read().filter((entry) => keyOf(entry) !== keyOf(key));
  }

  write(entries: Entry[]): void {
    this.#change(() => this.#store.save({ schemaVersion: 1, entries }));
  }

  /** With its last entry the file goes, too. */
  remove(key: Key): void {
    if (!this.find(key)) return;
    const others = this.readOthers(key);
    if (others.length > 0) this.write(others);
    else this.#change(() => this.#store.remove());
  }

  /** Needs neither keychain nor session: a user can always take back what he has left on this computer. */
  clear(): void {
    this.#change(() => this.#store.clear());
  }

  #change(change: () => void): void {
    try {
      change();
    } catch {
      throw this.#options.unavailable();
    }
  }
}
