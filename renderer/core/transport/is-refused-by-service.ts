import { isAxiosError } from 'axios';

/**
 * Whether the service itself has refused, so that it certainly did nothing. After a broken connection or a time-out
 * nobody knows, and the request may have been charged. Answers that the desktop makes up itself have no headers.
 */
export function isRefusedByService(error: unknown): boolean {
  if (!isAxiosError(error) || !error.response) return false;
  const { status, headers, data } = error.response;
  const isOwnReply = String(headers['content-type'] ?? '').includes('json');
  return isOwnReply && status !== 500 && typeof data?.messageKey === 'string';
}
