import { createHash } from 'node:crypto';
import { existsSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { z } from 'zod';
import { isSameAccount, type LocalIdentity } from '../../../core/session/local-identity.ts';
import { changeHeldFileSync } from '../../../core/storage/held-file.ts';
import { putAside, removeAllAside } from '../../../core/storage/put-aside.ts';
import { claimNoteOf } from './claim-note.ts';
import { OUTBOX_FILE_NAME } from './outbox-file-name.ts';
import type { OutboxIdentity } from './outbox-identity.ts';

const Key = z.tuple([z.string(), z.string(), z.string()]);

export type OutboxFile = { name: string; path: string; owner: OutboxIdentity };

/** The outbox files whose owner can be read. */
export function findOutboxFiles(folder: string): OutboxFile[] {
  const names = existsSync(folder) ? readdirSync(folder) : [];
  return names
    .filter((name) => OUTBOX_FILE_NAME.test(name))
    .flatMap((name) => {
      const path = join(folder, name);
      const owner = readOwner(path);
      return owner ? { name, path, owner } : [];
    });
}

/** Removes all that an agent has left, whether or not the server has it. */
export function removeOutboxes(folder: string, { agentId, ...account }: OutboxIdentity): void {
  for (const { path, owner } of findOutboxFiles(folder)) {
    if (isSameAccount(owner, account) && owner.agentId === agentId) removeOutboxFile(path);
  }
  removeLostOutboxes(folder, account);
}

/** Moves an outbox that nobody can understand out of the way, marked with its owner. */
export function putOutboxAside(path: string, owner: OutboxIdentity): void {
  const mark = `.${shortHash(owner.serverUrl, owner.userId)}.${shortHash(owner.agentId)}`;
  putAside(path, mark);
  // SQLite would take these for a part of the next file.
  for (const file of companionsOf(path)) if (existsSync(file)) putAside(file, mark);
}

/** Removes what was put aside of an account's outboxes, but for those of the agent that it still has. */
export function removeLostOutboxes(
  folder: string,
  { serverUrl, userId }: LocalIdentity,
  agentId?: string,
): void {
  if (!existsSync(folder)) return;
  const kept = agentId && shortHash(agentId);
  removeAllAside(folder, (name) => {
    const [account, agent] = name.split('.').slice(-2);
    return account === shortHash(serverUrl, userId) && agent !== kept;
  });
}

const shortHash = (...parts: string[]) =>
  createHash('sha256').update(JSON.stringify(parts)).digest('hex').slice(0, 16);

const companionsOf = (path: string) => [`${path}-wal`, `${path}-shm`];

/** Removes a file that is not open, with those that lie beside it. */
export function removeOutboxFile(path: string): void {
  for (const file of [...companionsOf(path), claimNoteOf(path), path])
    changeHeldFileSync(() => rmSync(file, { force: true }));
}

function readOwner(path: string): OutboxIdentity | undefined {
  let file: DatabaseSync | undefined;
  try {
    file = new DatabaseSync(path, { readOnly: true });
    const row = file.prepare('SELECT identity FROM outbox_identity WHERE id = 1').get();
    const [serverUrl, userId, agentId] = Key.parse(JSON.parse(String(row?.identity)));
    return { serverUrl, userId, agentId };
  } catch {
    return undefined;
  } finally {
    file?.close();
  }
}
