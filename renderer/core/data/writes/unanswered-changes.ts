import type { QueryClient } from '@tanstack/react-query';
import { isSameValue } from './same-value.ts';

const unanswered = new WeakMap<QueryClient, Map<string, object[]>>();

export const unansweredChanges = (client: QueryClient, recordId: string): object[] =>
  unanswered.get(client)?.get(recordId) ?? [];

/** Remembers a change that may have been stored, as only its answer was lost. */
export function noteUnanswered(client: QueryClient, recordId: string, change: object): void {
  const records = unanswered.get(client) ?? new Map<string, object[]>();
  unanswered.set(client, records);
  records.set(recordId, [...unansweredChanges(client, recordId), change]);
}

/** The fields that a stored record has from such a change, which is the user's own and nobody else's. */
export function fieldsFromUnanswered<Fields extends object>(
  client: QueryClient,
  recordId: string,
  stored: Partial<Fields>,
): Partial<Fields> {
  const own = unansweredChanges(client, recordId).flatMap((change) => Object.entries(change));
  return Object.fromEntries(
    own.filter(([field, value]) => isSameValue(value, stored[field as keyof Fields])),
  ) as Partial<Fields>;
}
