import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';

/** What a list shows: the last result until the next page or search has arrived, and nothing after a failure. */
export function useLastFound<Data>({ data, isError }: UseQueryResult<Data>): Data | undefined {
  const [last, setLast] = useState(data);
  if (data !== undefined && data !== last) setLast(data);
  return isError ? undefined : (data ?? last);
}
