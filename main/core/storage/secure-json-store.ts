import { existsSync, mkdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import {
  removeOrEmpty,
  replaceFile,
  sweepTempFiles,
  unlinkDurably,
  writeFileDurably,
} from './durable-file.ts';
import { keychainUnavailable, type OsCipher } from './os-cipher.ts';

/** Where the encrypted files of this computer's user live, and what encrypts them. */
export type SecureFolder = { path: string; cipher: OsCipher };

/** One JSON value in one encrypted file. Nothing is cached: every handle of a file sees every change at once. */
export type SecureJsonStore = {
  available(): boolean;
  /** Whether the file exists, also while it cannot be read. */
  hasValue(): boolean;
  /** `null` when there is no value, or none that can be read now; `hasValue` tells the two apart. */
  load(): unknown;
  save(value: unknown): void;
  clear(): void;
};

/** `durable` stores survive a power loss right after `save`; the others are atomic, and cheaper. */
export function openSecureStore(
  folder: SecureFolder,
  fileName: string,
  { durable = false }: { durable?: boolean } = {},
): SecureJsonStore {
  const { cipher } = folder;
  const path = join(folder.path, fileName);

  return {
    available: () => cipher.available(),
    hasValue: () => (statSync(path, { throwIfNoEntry: false })?.size ?? 0) > 0,

    load() {
      if (!cipher.available() || !existsSync(path)) return null;
      try {
        return JSON.parse(cipher.decrypt(readFileSync(path)));
      } catch {
        return null;
      }
    },

    save(value) {
      if (!cipher.available()) throw new Error(keychainUnavailable);
      const bytes = cipher.encrypt(JSON.stringify(value));
      if (durable) {
        writeFileDurably(path, bytes);
      } else {
        mkdirSync(folder.path, { recursive: true });
        replaceFile(path, bytes, { flush: false });
      }
    },

    clear() {
      if (durable) {
        removeOrEmpty(path, () => unlinkDurably(path));
        sweepTempFiles(path);
      } else {
        removeOrEmpty(path, () => rmSync(path, { force: true }));
      }
    },
  };
}
