import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';

type Reading = Pick<UseQueryResult<unknown, unknown>, 'error' | 'isLoading' | 'errorUpdateCount'>;

/** Whether something is read for the first time; a further attempt after a failure doesn't count. */
export const isFirstLoading = ({ isLoading, errorUpdateCount }: Reading): boolean =>
  isLoading && errorUpdateCount === 0;

/**
 * The first failure among these readings. A query that has no data yet forgets its failure when it is repeated; here
 * the failure stays until there is an answer, so that nothing flickers.
 */
export function useStandingFailure(...readings: Reading[]): unknown {
  const [last, setLast] = useState<unknown>(null);
  const failure = readings.find(({ error }) => error)?.error ?? null;
  const isUndecided = !failure && readings.some((reading) => reading.isLoading && !isFirstLoading(reading));
  if (!isUndecided && failure !== last) setLast(failure);
  return isUndecided ? last : failure;
}
