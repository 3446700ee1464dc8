import { isCancelled, statusOf } from './request-failure.ts';

/**
 * Whether the same request would fail again: the service has refused it, or its session has ended. A broken connection
 * to the service reaches the page as any kind of error.
 */
export function isFinalFailure(error: unknown): boolean {
  const status = statusOf(error) ?? 0;
  const isRefusal = status >= 400 && status < 500 && status !== 408 && status !== 429;
  return isRefusal || isCancelled(error);
}
