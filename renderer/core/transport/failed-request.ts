import type { ApiRequest } from './api-request.ts';

type SentRequest = Pick<ApiRequest, 'method' | 'path'>;

const requests = new WeakMap<object, SentRequest>();

/** A failure doesn't name its request: that of a broken connection is the main process's own error. */
export function noteFailedRequest(failure: unknown, request: SentRequest | undefined): void {
  if (request && typeof failure === 'object' && failure !== null) requests.set(failure, request);
}

/** The request that has failed, if it is known. */
export const failedRequest = (failure: unknown): SentRequest | undefined => requests.get(Object(failure));
