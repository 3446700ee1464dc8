import { isAxiosError } from 'axios';

/**
 * The last data of a repeated reading. It stays while the service can't be reached, and goes once the service
 * refuses.
 */
export function lastKnown<Data>({ data, error }: { data: Data | undefined; error: unknown }) {
  return !error || isPassing(error) ? data : undefined;
}

function isPassing(error: unknown): boolean {
  if (!isAxiosError(error)) return false;
  const status = error.response?.status || 500;
  return status === 429 || status >= 500;
}
