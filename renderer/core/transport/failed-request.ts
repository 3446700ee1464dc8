import { type AxiosRequestConfig, isAxiosError } from 'axios';

type SentRequest = Pick<AxiosRequestConfig, 'method' | 'url'>;

const requests = new WeakMap<object, SentRequest>();

/** A broken connection reaches the page as an error that doesn't name its request. */
export function noteFailedRequest(failure: unknown, request: SentRequest): void {
  if (typeof failure === 'object' && failure !== null) requests.set(failure, request);
}

/** The request that has failed, as far as it is known. */
export const failedRequest = (failure: unknown): SentRequest =>
  requests.get(Object(failure)) ?? ((isAxiosError(failure) && failure.config) || {});
