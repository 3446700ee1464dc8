import { chmodSync, closeSync, existsSync, mkdirSync, openSync } from 'node:fs';
import { dirname } from 'node:path';
import { OutboxDatabase } from './outbox-database.ts';
import { checkOutboxSchema, migrateOutboxSchema } from './outbox-schema.ts';
import { OutboxStorageError } from './outbox-storage-error.ts';

/** Opens the outbox file of one owner, or makes it. */
export function openOutboxDatabase(path: string, identityKey: string): OutboxDatabase {
  let database: OutboxDatabase | undefined;
  try {
    createFile(path);
    const opened = new OutboxDatabase(path);
    database = opened;
    checkOutboxSchema(opened, identityKey);
    chmodSync(path, 0o600);
    // A record counts as kept only once it is on the disk, also when the power fails.
    opened.execute('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL');
    opened.write(() => migrateOutboxSchema(opened, identityKey));
    return opened;
  } catch (error) {
    database?.close();
    throw new OutboxStorageError(error);
  }
}

/** SQLite would make a file that others may read. */
function createFile(path: string): void {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  try {
    closeSync(openSync(path, 'wx', 0o600));
  } catch (error) {
    if (!existsSync(path)) throw error;
  }
}
