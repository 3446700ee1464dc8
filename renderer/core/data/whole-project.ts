import { statusOf } from '../transport/request-failure.ts';
import { shareRecords } from './share-records.ts';

/** Snapshots hold a whole project, megabytes in a large one: each is read as seldom as colleagues' changes allow. */

export const MAPPING_SNAPSHOT_MAX_RETRIES = 3;

/** Read models are tried again after a temporary failure, but not after a refusal. */
export function retryMappingSnapshot(failureCount: number, error: unknown): boolean {
  const status = statusOf(error);
  const isRefusal = status !== undefined && status >= 400 && status < 500 && status !== 408 && status !== 429;
  return !isRefusal && failureCount < MAPPING_SNAPSHOT_MAX_RETRIES;
}

/**
 * Own writes put their reply into the cached snapshots. A visit or a return to the window reads them again in the
 * background when colleagues have had a minute to change something.
 */
export const wholeProjectQuery = {
  staleTime: 60_000,
  retry: retryMappingSnapshot,
  structuralSharing: shareRecords,
};

/** The query repeats such a request itself. */
export const wholeProjectRequest = { skipRetry: true };
