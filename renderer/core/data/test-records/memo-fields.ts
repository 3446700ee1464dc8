import type { QueryClient } from '@tanstack/react-query';
import { type RecordPlace, recordWrites } from './record-place.ts';
import { isMemo, type SentMemo } from './sent-memo.ts';

/** An open field in which memos of one test case are written. */
type MemoField = {
  place: RecordPlace;
  isEmpty: () => boolean;
  /** Shows a memo that wasn't stored, so that it can be sent again. */
  take: (memo: SentMemo) => void;
};

const fields = new Set<MemoField>();

/** Has memos that are refused come back into the field, until the returned function is called. */
export function openMemoField(field: MemoField): () => void {
  fields.add(field);
  return () => void fields.delete(field);
}

const isSame = (one: RecordPlace, other: RecordPlace) =>
  recordWrites(one).recordId === recordWrites(other).recordId;

/** Where a memo comes back to, whoever has opened the field since. */
export const findEmptyField = (place: RecordPlace): MemoField | undefined =>
  [...fields].find((field) => isSame(field.place, place) && field.isEmpty());

/** The memo that stands in the field of its test case again if the session ends now: the last one on its way. */
export function findReturningMemo(client: QueryClient, place: RecordPlace): SentMemo | undefined {
  if (!findEmptyField(place)) return undefined;
  const pending = client.getMutationCache().findAll({ status: 'pending' });
  return pending
    .map(({ state }): unknown => state.variables)
    .filter(isMemo)
    .findLast((memo) => isSame(memo.place, place));
}
