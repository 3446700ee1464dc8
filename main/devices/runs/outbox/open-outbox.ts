import { basename } from 'node:path';
import { isRefused } from '../../../core/storage/put-aside.ts';
import { putOutboxAside } from './outbox-files.ts';
import type { OutboxIdentity } from './outbox-identity.ts';
import { OutboxStorageError } from './outbox-storage-error.ts';
import { SqliteResultOutbox, type SqliteResultOutboxOptions } from './sqlite-result-outbox.ts';

type OpenOutboxOptions = SqliteResultOutboxOptions & {
  /** Told of an outbox whose results are lost. */
  onLost?: ((fileName: string) => void) | undefined;
};

/** Opens an outbox. One that nobody can understand any more is put aside, as its device could never be tested again. */
export async function openOutbox(
  path: string,
  owner: OutboxIdentity,
  { onLost, ...options }: OpenOutboxOptions,
): Promise<SqliteResultOutbox> {
  const open = () => SqliteResultOutbox.open(path, owner, options);
  try {
    return await open();
  } catch (error) {
    const mayBeSound = !(error instanceof OutboxStorageError) || (error.mayPass && !isRefused(path));
    if (mayBeSound) throw error;
    putOutboxAside(path, owner);
    onLost?.(basename(path));
    return open();
  }
}
