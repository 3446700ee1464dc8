import { isAxiosError } from 'axios';

/**
 * What a repeated reading gave last. It outlives a service that can't be reached for a moment, but not one that
 * refuses it.
 */
export function lastKnown<Data>({ data, error }: { data: Data | undefined; error: unknown }) {
  return !error || isPassing(error) ? data : undefined;
}

function isPassing(error: unknown): boolean {
  if (!isAxiosError(error)) return false;
  const status = error.response?.status || 500;
  return status === 429 || status >= 500;
}
