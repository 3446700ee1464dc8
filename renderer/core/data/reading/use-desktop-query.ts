import { type QueryKey, type UseQueryOptions, useQuery } from '@tanstack/react-query';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';

/**
 * Runs a query for a screen that is active only while `enabled`. A failure shows at once, with a way to read again.
 * The cached data is shared with all others that run the same query.
 */
export function useDesktopQuery<Data, Failure, Key extends QueryKey>(
  query: UseQueryOptions<Data, Failure, Data, Key>,
  enabled: boolean,
) {
  const { staleTime = DESKTOP_QUERY_DEFAULTS.staleTime } = query;
  return useQuery({
    ...query,
    ...DESKTOP_QUERY_DEFAULTS,
    staleTime,
    enabled: enabled && query.enabled !== false,
  });
}
