/*
 * Stores the first Answer of a keyed write as a receipt under key and owner, and replays its
 * status and data when the same content comes back.
 */
import { isDeepStrictEqual } from 'node:util';
import type { Records } from '../records/records.ts';
import { type RefusalKey, refuse } from './refusal.ts';
import { Answer, type Plain } from './routes.ts';

const keyNames = ['idempotencyKey', 'requestKey', 'commandRef', 'claimKey'];

/** Does the work once for each key of a caller; the same request again gets the first answer. */
export function once(
  db: Records,
  owner: string,
  content: unknown,
  conflict: RefusalKey,
  work: () => Answer | Plain,
): Answer | Plain {
  const key = keyOf(content);
  const receipt = key ? db.receipts.where({ key, owner }).first() : undefined;
  if (!receipt) {
    const result = work();
    // Work that throws or returns a Plain leaves no receipt, so a retry runs it again.
    if (key && result instanceof Answer) {
      db.receipts.add({ key, owner, content, status: result.status, data: result.data });
    }
    return result;
  }
  if (!isDeepStrictEqual(receipt.content, content)) refuse(409, conflict);
  const { status, data } = receipt;
  // A first answer without a replayed field is repeated unchanged.
  const tellsReplay = typeof data === 'object' && data !== null && 'replayed' in data;
  return new Answer(status, tellsReplay ? { ...data, replayed: true } : data);
}

function keyOf(content: unknown): string | undefined {
  // The first match in the content's own order wins, not in that of keyNames.
  return Object.entries(content ?? {}).find(([name]) => keyNames.includes(name))?.[1];
}
