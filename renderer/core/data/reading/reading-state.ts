import type { UseQueryResult } from '@tanstack/react-query';

export type ReadingState<Data> =
  /** Nobody has asked yet: the query is disabled. */
  | { status: 'idle' }
  | { status: 'loading' }
  /** An attempt has failed and another one follows by itself. */
  | { status: 'failing'; reason: unknown }
  | { status: 'failed'; reason: unknown }
  /** What was read last; a later reading may be under way or have failed. */
  | { status: 'there'; data: Data };

type Reading<Data> = Pick<UseQueryResult<Data, unknown>, 'data' | 'error' | 'failureReason' | 'fetchStatus'>;

/** How far a query is, so that a screen says what is wrong from the first failed attempt on. */
export function readingState<Data>(query: Reading<Data>): ReadingState<Data> {
  const { data, error, failureReason, fetchStatus } = query;
  if (data !== undefined) return { status: 'there', data };
  if (error) return { status: 'failed', reason: error };
  if (failureReason) return { status: 'failing', reason: failureReason };
  return { status: fetchStatus === 'idle' ? 'idle' : 'loading' };
}
