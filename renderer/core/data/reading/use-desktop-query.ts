import { type QueryKey, type UseQueryOptions, useQuery } from '@tanstack/react-query';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';

/**
 * Reads for a screen that runs only while `enabled`, and shows a failure at once with a way to read again. It shares
 * what is cached with all others that read the same.
 */
export function useDesktopQuery<Data, Failure, Key extends QueryKey>(
  query: UseQueryOptions<Data, Failure, Data, Key>,
  enabled: boolean,
) {
  return useQuery({ ...query, ...DESKTOP_QUERY_DEFAULTS, enabled: enabled && query.enabled !== false });
}
