import { RequestFailure, refusalOf } from './request-failure.ts';

/**
 * Whether the service itself has refused, so that it certainly did nothing. After a broken connection or a time-out
 * nobody knows, and the request may have been charged. Answers that the desktop makes up itself have no headers.
 */
export function isRefusedByService(error: unknown): boolean {
  if (!(error instanceof RequestFailure)) return false;
  const isOwnReply = error.headers['content-type']?.includes('json') === true;
  return isOwnReply && error.status !== 500 && typeof refusalOf(error).messageKey === 'string';
}
