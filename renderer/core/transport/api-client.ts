import axios, { type AxiosAdapter, AxiosError } from 'axios';
import { currentReport } from './failed-attempts.ts';
import { writeQuery } from './request-options.ts';
import type { ApiEnvelope } from './require-data.ts';
import { computeRetryDelay, isRetryable, isWithinRetryBudget } from './retry-policy.ts';

/** The client of the web-service screens: reads that fail for a temporary reason are tried again. */
export const apiClient = axios.create({
  baseURL: '/api',
  timeout: 10_000,
  paramsSerializer: { serialize: writeQuery },
});

let handleUnauthorized: () => unknown = () => {};

/** Tells the client how to reach the service, and what to do when the service no longer knows the user. */
export function configureApiClient(options: { adapter: AxiosAdapter; onUnauthorized: () => unknown }): void {
  apiClient.defaults.adapter = options.adapter;
  handleUnauthorized = options.onUnauthorized;
}

apiClient.interceptors.request.use(
  (config) => {
    config.onFailedAttempt ??= currentReport();
    return config;
  },
  undefined,
  // `currentReport` is right only while the request is being started.
  { synchronous: true },
);

apiClient.interceptors.response.use(undefined, async (error: unknown) => {
  if (!(error instanceof AxiosError)) throw error;
  if (isUnauthorized(error)) {
    handleUnauthorized();
    throw error;
  }
  const { config } = error;
  if (!config || !isRetryable(error)) throw error;

  const now = Date.now();
  config.retryCount = (config.retryCount ?? 0) + 1;
  config.retryStartedAt ??= now;
  const delay = computeRetryDelay(config.retryCount, error.response?.headers['retry-after'], now);
  if (!isWithinRetryBudget(config.retryStartedAt, delay, now)) throw error;
  config.onFailedAttempt?.(error);
  await new Promise((resolve) => setTimeout(resolve, delay));
  return apiClient.request(config);
});

function isUnauthorized(error: AxiosError): boolean {
  const body = error.response?.data as Partial<ApiEnvelope<unknown>> | null | undefined;
  return error.response?.status === 401 && body?.messageKey === 'api.error.unauthorized';
}
