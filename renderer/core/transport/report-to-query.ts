import type { Query, QueryFunctionContext } from '@tanstack/react-query';
import { reportingAttempts } from './failed-attempts.ts';

/** The HTTP client's repetitions count as the query's own: screens see from the first failure on what is wrong. */
export const reportTo = (query: Query) => (error: unknown) => {
  if (query.state.fetchStatus === 'fetching') query.setState({ fetchFailureReason: error as Error });
};

/** For the query of a list that grows by pages, whose readings the cache's own behaviour doesn't reach. */
export function readPage<Page>(
  { client, queryKey }: Pick<QueryFunctionContext, 'client' | 'queryKey'>,
  read: () => Promise<Page>,
): Promise<Page> {
  const query = client.getQueryCache().find({ queryKey, exact: true });
  return reportingAttempts(query && reportTo(query), read);
}
