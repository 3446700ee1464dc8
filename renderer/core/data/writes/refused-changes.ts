import type { QueryClient } from '@tanstack/react-query';
import { isSameValue } from './same-value.ts';

/** A change of this page that wasn't stored, and the fields as the user saw them before. */
type Refused = { seen: Record<string, unknown>; change: Record<string, unknown> };

const refused = new WeakMap<QueryClient, Map<string, Refused[]>>();

const changesOf = (client: QueryClient, recordId: string): Refused[] =>
  refused.get(client)?.get(recordId) ?? [];

export function noteRefused(client: QueryClient, recordId: string, seen: object, change: object): void {
  const records = refused.get(client) ?? new Map<string, Refused[]>();
  refused.set(client, records);
  records.set(recordId, [...changesOf(client, recordId), { seen: { ...seen }, change: { ...change } }]);
}

/**
 * The fields as they were before own refused changes. The user may have begun the next change while a refused one still
 * showed, and then what is stored has come from nobody else.
 */
export function seenBeforeRefused<Fields extends object>(
  client: QueryClient,
  recordId: string,
  seen: Partial<Fields>,
): Partial<Fields> {
  const known: Record<string, unknown> = { ...seen };
  for (const { seen: before, change } of changesOf(client, recordId).toReversed())
    for (const field of Object.keys(change))
      if (isSameValue(known[field], change[field])) known[field] = before[field];
  return known as Partial<Fields>;
}
