import type { ApiRequest } from './api-request.ts';

const retryBudgetMs = 10_000;

/** Whether the same request may go better next time. Without a status there was no answer. */
export function isRetryable({ method, skipRetry }: ApiRequest, status: number | undefined): boolean {
  if (skipRetry || method !== 'GET') return false;
  return status === undefined || status === 429 || (status >= 500 && status <= 599);
}

/** Milliseconds that a "retry-after" header asks for, written in seconds or as a date. */
export function parseRetryAfter(header: unknown, now: number): number | undefined {
  if (header === undefined || header === null) return undefined;
  const seconds = Number(header);
  if (Number.isFinite(seconds) && seconds >= 0) return seconds * 1000;
  const date = Date.parse(String(header));
  return Number.isNaN(date) ? undefined : Math.max(0, date - now);
}

export function computeRetryDelay(retryNumber: number, retryAfter: unknown, now: number): number {
  return parseRetryAfter(retryAfter, now) ?? 500 * 2 ** (retryNumber - 1) + Math.floor(Math.random() * 500);
}

export function isWithinRetryBudget(startedAt: number, delay: number, now: number): boolean {
  return now - startedAt + delay <= retryBudgetMs;
}
