import type { Query, QueryFunctionContext } from '@tanstack/react-query';
import { reportingAttempts } from './failed-attempts.ts';

/**
 * Shows the HTTP client's failed attempts as the query's own, so that screens say from the first one on what is
 * wrong.
 */
export const reportTo = (query: Query) => (error: unknown) => {
  if (query.state.fetchStatus === 'fetching') query.setState({ fetchFailureReason: error as Error });
};

/** The same for a list that grows by pages, as the cache's `behavior` option doesn't reach such queries. */
export function readPage<Page>(
  { client, queryKey }: Pick<QueryFunctionContext, 'client' | 'queryKey'>,
  read: () => Promise<Page>,
): Promise<Page> {
  const query = client.getQueryCache().find({ queryKey, exact: true });
  return reportingAttempts(query && reportTo(query), read);
}
