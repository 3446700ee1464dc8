import type { QueryClient } from '@tanstack/react-query';
import { isSameValue } from './same-value.ts';

type Fields = Record<string, unknown>;

/** A change that this page asked for and that wasn't stored, as far as it knows. */
type FailedChange = {
  /** The fields as the user saw them before. */
  seen: Fields;
  change: Fields;
  /** Only the answer was lost: it may have been stored all the same. */
  isUnanswered: boolean;
};

const failed = new WeakMap<QueryClient, Map<string, FailedChange[]>>();

const changesOf = (client: QueryClient, recordId: string): FailedChange[] =>
  failed.get(client)?.get(recordId) ?? [];

export function noteFailedChange(client: QueryClient, recordId: string, change: FailedChange): void {
  const records = failed.get(client) ?? new Map<string, FailedChange[]>();
  failed.set(client, records);
  records.set(recordId, [...changesOf(client, recordId), change]);
}

export const unansweredChanges = (client: QueryClient, recordId: string): Fields[] =>
  changesOf(client, recordId).flatMap(({ change, isUnanswered }) => (isUnanswered ? [change] : []));

/**
 * Whether a stored value is nobody else's change: the user's own text whose answer was lost, or what stood there before
 * own changes that were refused while the user was writing the next one over them.
 */
export function isOwnValue(
  client: QueryClient,
  recordId: string,
  field: string,
  { seen, stored }: { seen: unknown; stored: unknown },
): boolean {
  const changes = changesOf(client, recordId).filter(({ change }) => field in change);
  if (changes.some(({ change, isUnanswered }) => isUnanswered && isSameValue(change[field], stored)))
    return true;
  const first = changes.reduceRight(
    (value, { seen: before, change }) => (isSameValue(value, change[field]) ? before[field] : value),
    seen,
  );
  return isSameValue(first, stored);
}
