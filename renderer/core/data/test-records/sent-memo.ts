import type { PendingMemo } from './record-memos.ts';
import type { RecordPlace } from './record-place.ts';

/** A written memo on its way to the service. */
export type SentMemo = {
  place: RecordPlace;
  /** None before anybody has recorded anything: the memo then makes the record. */
  recordId: string | undefined;
  testerId: string;
  contentHTML: string;
  /** What was sent last, which may have been stored although no answer came. */
  attempt: { sent?: PendingMemo };
};

/** Tells a memo from what other writes carry. */
export const isMemo = (variables: unknown): variables is SentMemo =>
  typeof variables === 'object' && variables !== null && 'contentHTML' in variables && 'place' in variables;
