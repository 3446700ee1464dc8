import { type MutationCache, QueryClient, type QueryOptions } from '@tanstack/react-query';
import { failAtOnce, reportingAttempts } from '../transport/failed-attempts.ts';
import { reportTo } from '../transport/report-to-query.ts';
import { noteOpenWork } from './open-work.ts';
import { SessionBoundMutationCache } from './session-bound-mutation-cache.ts';

const retirements = new WeakMap<QueryClient, () => void>();

const attemptReports: QueryOptions['behavior'] = {
  onFetch(fetch, query) {
    const read = fetch.fetchFn;
    const report = query.meta?.failsAtOnce ? failAtOnce : reportTo(query);
    fetch.fetchFn = () => reportingAttempts(report, read);
  },
};

/** The cache of one signed-in session. */
export function createSessionQueryClient(): QueryClient {
  let isRetired = false;
  const mutationCache = new SessionBoundMutationCache(() => !isRetired);
  countWrites(mutationCache);
  const client = new QueryClient({
    mutationCache,
    defaultOptions: {
      // The HTTP client repeats a read that failed for a temporary reason; more would only hide the failure longer.
      queries: { retry: false, behavior: attemptReports },
      // Requests cross the bridge, which says by itself when the computer is offline.
      mutations: { networkMode: 'always', retry: false },
    },
  });
  retirements.set(client, () => {
    isRetired = true;
    client.clear();
  });
  return client;
}

/** Writes count as open work until the service has answered. */
function countWrites(writes: MutationCache): void {
  let endOpenWork: (() => void) | undefined;
  writes.subscribe(() => {
    const isWriting = writes.find({ status: 'pending' }) !== undefined;
    if (isWriting) endOpenWork ??= noteOpenWork();
    else {
      endOpenWork?.();
      endOpenWork = undefined;
    }
  });
}

/** Drops everything that the session had cached or still has under way. */
export function retireQueryClient(client: QueryClient): void {
  retirements.get(client)?.();
}
