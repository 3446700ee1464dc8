import { hashKey, type QueryClient, type QueryKey } from '@tanstack/react-query';
import { isFinalFailure } from '../../transport/is-final-failure.ts';
import { isRefusedByService } from '../../transport/is-refused-by-service.ts';

const unanswered = new WeakMap<QueryClient, Map<string, unknown>>();

type Write<Known, Stored> = {
  /** Names what is to be stored, the same for every attempt. */
  name: QueryKey;
  /** What the page knew at this attempt. Both functions get that of the first one. */
  known: Known;
  /** What an attempt without an answer has stored after all. */
  find: (known: Known) => Promise<Stored | undefined>;
  send: (known: Known) => Promise<Stored>;
};

/**
 * Sends a write that has no idempotency key. When the answer of an earlier attempt was lost, it first looks whether
 * that one was stored.
 */
export async function storeOnce<Known extends object, Stored>(
  client: QueryClient,
  { name, known, find, send }: Write<Known, Stored>,
): Promise<Stored> {
  const attempts = (unanswered.get(client) ?? new Map()) as Map<string, Known>;
  unanswered.set(client, attempts);
  const key = hashKey(name);
  const first = attempts.get(key);
  try {
    const stored = (first && (await find(first))) ?? (await send(first ?? known));
    attempts.delete(key);
    return stored;
  } catch (error) {
    if (isFinalFailure(error)) attempts.delete(key);
    else if (!first && !isRefusedByService(error)) attempts.set(key, known);
    throw error;
  }
}
