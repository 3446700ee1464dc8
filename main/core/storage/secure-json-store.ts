import { existsSync, mkdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { z } from 'zod';
import { keychainUnavailable } from '../../../shared/contracts/channels/session-failures.ts';
import {
  removeOrEmpty,
  replaceFile,
  sweepTempFiles,
  unlinkDurably,
  writeFileDurably,
} from './durable-file.ts';
import { changeHeldFileSync } from './held-file.ts';
import type { OsCipher } from './os-cipher.ts';
import { putAside, readPatiently, removeAside } from './put-aside.ts';

/** Where the encrypted files of this computer's user live, and what encrypts them. */
export type SecureFolder = {
  path: string;
  cipher: OsCipher;
  /** Told of each file that was put aside, so that the user learns what he has lost. */
  onLost?: (fileName: string) => void;
};

/** One JSON value in one encrypted file. Nothing is cached: every handle of a file sees every change at once. */
export type SecureJsonStore = {
  available(): boolean;
  /** Whether the file exists, also while it cannot be read. */
  hasValue(): boolean;
  /** `null` when there is no value, or none that can be read now; `hasValue` tells the two apart. */
  load(): unknown;
  /**
   * The value in the given form, or `null` without one. A file that nobody can understand any more is put aside and
   * counts as none. Fails while the value cannot be read but may be sound, as behind a locked keychain.
   */
  read<Value>(form: z.ZodType<Value>): Value | null;
  save(value: unknown): void;
  /** Removes the value alone: what was put aside may have been another account's. */
  remove(): void;
  /** Removes the value and what was put aside. */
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
  const hasValue = () => (statSync(path, { throwIfNoEntry: false })?.size ?? 0) > 0;

  function remove(): void {
    if (durable) {
      removeOrEmpty(path, () => unlinkDurably(path));
      sweepTempFiles(path);
    } else {
      removeOrEmpty(path, () => changeHeldFileSync(() => rmSync(path, { force: true })));
    }
  }

  return {
    available: () => cipher.available(),
    hasValue,

    load() {
      if (!cipher.available() || !existsSync(path)) return null;
      try {
        return JSON.parse(cipher.decrypt(readFileSync(path)));
      } catch {
        return null;
      }
    },

    read(form) {
      if (!hasValue()) return null;
      if (!cipher.available()) throw new Error(keychainUnavailable);
      const bytes = readPatiently(path);
      const { data } = form.safeParse(bytes && decode(bytes, cipher));
      if (data !== undefined) return data;
      assertWorking(cipher);
      putAside(path);
      folder.onLost?.(fileName);
      return null;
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

    remove,
    clear() {
      remove();
      removeAside(path);
    },
  };
}

function decode(bytes: Buffer, cipher: OsCipher): unknown {
  try {
    return JSON.parse(cipher.decrypt(bytes));
  } catch {
    return undefined;
  }
}

/** A keychain that fails on its own text says nothing about a file. */
function assertWorking(cipher: OsCipher): void {
  if (cipher.decrypt(cipher.encrypt('x')) !== 'x') throw new Error(keychainUnavailable);
}
