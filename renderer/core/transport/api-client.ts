import type { ApiReply, ApiRequest, SendRequest } from './api-request.ts';
import { desktopBridgeAdapter } from './desktop-bridge-adapter.ts';
import { currentReport } from './failed-attempts.ts';
import { isCancelled, RequestFailure, refusalOf } from './request-failure.ts';
import { computeRetryDelay, isRetryable, isWithinRetryBudget } from './retry-policy.ts';

const maxRetries = 2;

let send: SendRequest = desktopBridgeAdapter;
let handleUnauthorized: () => unknown = () => {};

/** Tells the client how to reach the service, and what to do when the service no longer knows the user. */
export function configureApiClient(options: { adapter: SendRequest; onUnauthorized: () => unknown }): void {
  send = options.adapter;
  handleUnauthorized = options.onUnauthorized;
}

/** The client of the desktop-only services: each failure reaches the caller as it came. */
export const desktopApiClient: SendRequest = desktopBridgeAdapter;

/** The client of the web-service screens: reads that fail for a temporary reason are tried again. */
export async function apiClient(request: ApiRequest): Promise<ApiReply> {
  // It is right only while the request is being started.
  const onFailedAttempt = currentReport();
  let firstFailedAt: number | undefined;
  for (let retry = 1; ; retry += 1) {
    try {
      return await send(request);
    } catch (error) {
      if (!(error instanceof RequestFailure) || isCancelled(error)) throw error;
      const { status, headers } = error;
      if (status === 401 && refusalOf(error).messageKey === 'api.error.unauthorized') handleUnauthorized();
      if (retry > maxRetries || !isRetryable(request, status)) throw error;

      const now = Date.now();
      firstFailedAt ??= now;
      const delay = computeRetryDelay(retry, headers['retry-after'], now);
      if (!isWithinRetryBudget(firstFailedAt, delay, now)) throw error;
      onFailedAttempt?.(error);
      await new Promise((resolve) => setTimeout(resolve, delay));
    }
  }
}
