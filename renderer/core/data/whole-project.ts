import { isFinalFailure } from '../transport/is-final-failure.ts';
import { shareRecords } from './share-records.ts';

/** Snapshots hold a whole project, megabytes in a large one: each is read as seldom as colleagues' changes allow. */

export const MAPPING_SNAPSHOT_MAX_RETRIES = 3;

/**
 * Own writes put their reply into the cached snapshots. A visit or a return to the window reads them again in the
 * background when colleagues have had a minute to change something.
 */
export const wholeProjectQuery = {
  staleTime: 60_000,
  retry: (failureCount: number, error: unknown) =>
    failureCount < MAPPING_SNAPSHOT_MAX_RETRIES && !isFinalFailure(error),
  structuralSharing: shareRecords,
};

/** The query repeats such a request itself. */
export const wholeProjectRequest = { skipRetry: true };
