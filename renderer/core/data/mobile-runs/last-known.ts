import { isFinalFailure } from '../../transport/is-final-failure.ts';

/**
 * The last data of a repeated reading. It stays while the service can't be reached, and goes once the service
 * refuses.
 */
export function lastKnown<Data>({ data, error }: { data: Data | undefined; error: unknown }) {
  return isFinalFailure(error) ? undefined : data;
}
