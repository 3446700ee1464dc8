import axios, { type AxiosError } from 'axios';

const maxRetries = 2;
const retryBudgetMs = 10_000;
const idempotentMethods = ['GET', 'HEAD', 'OPTIONS'];

export function isRetryable(error: AxiosError): boolean {
  const { config, response } = error;
  if (!config || config.skipRetry || axios.isCancel(error)) return false;
  if ((config.retryCount ?? 0) >= maxRetries) return false;
  if (!idempotentMethods.includes((config.method ?? 'get').toUpperCase())) return false;
  return !response || response.status === 429 || (response.status >= 500 && response.status <= 599);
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
