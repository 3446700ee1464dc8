import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { apiClient, configureApiClient } from './api-client.ts';
import type { ApiReply, ApiRequest } from './api-request.ts';
import { RequestFailure, statusOf } from './request-failure.ts';

type Answer = { status: number; messageKey?: string; retryAfter?: string } | 'no answer';

const onUnauthorized = vi.fn();
const read: ApiRequest = { method: 'GET', path: '/projects' };
let sentAt: number[];

/** Gives the answers in turn, and the last one from then on. */
function serve(...answers: Answer[]) {
  const adapter = async (): Promise<ApiReply> => {
    sentAt.push(Date.now());
    const answer = answers[Math.min(sentAt.length, answers.length) - 1] ?? 'no answer';
    if (answer === 'no answer') throw new RequestFailure('lost');
    const { status, messageKey, retryAfter } = answer;
    const response = { status, headers: { 'retry-after': retryAfter }, data: { code: status, messageKey } };
    if (status === 200) return response;
    throw new RequestFailure('refused', response);
  };
  configureApiClient({ adapter, onUnauthorized });
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-01-01T00:00:00Z') });
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  onUnauthorized.mockClear();
  sentAt = [];
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function outcomeOf(request: Promise<ApiReply>): Promise<number | undefined> {
  const outcome = request.then(({ status }) => status, statusOf);
  await vi.runAllTimersAsync();
  return outcome;
}

test('tries a read twice more, after growing pauses', async () => {
  serve({ status: 503 }, 'no answer', { status: 200 });
  expect(await outcomeOf(apiClient(read))).toBe(200);
  const start = sentAt[0] ?? 0;
  expect(sentAt.map((time) => time - start)).toEqual([0, 750, 2000]);

  sentAt = [];
  serve({ status: 503 });
  expect(await outcomeOf(apiClient(read))).toBe(503);
  expect(sentAt).toHaveLength(3);
});

test.for([
  ['a write', { status: 503 }, { method: 'POST' }, 1],
  ['a request that asked for it', { status: 503 }, { skipRetry: true }, 1],
  ['a refusal', { status: 409 }, {}, 1],
  ['an offline computer', { status: 0 }, {}, 1],
  ['a pause beyond the budget', { status: 429, retryAfter: '30' }, {}, 1],
  ['a pause that leaves no time for a second try', { status: 429, retryAfter: '9.6' }, {}, 2],
  ['a date in the past', { status: 429, retryAfter: 'Wed, 31 Dec 2025 00:00:00 GMT' }, {}, 3],
] as const)('sends %s as often as it makes sense', async ([, answer, options, times]) => {
  serve(answer);
  expect(await outcomeOf(apiClient({ ...read, ...options }))).toBe(answer.status);
  expect(sentAt).toHaveLength(times);
});

test('reports a user whom the service no longer knows', async () => {
  serve({ status: 401, messageKey: 'api.error.unauthorized' });
  expect(await outcomeOf(apiClient(read))).toBe(401);
  expect(onUnauthorized).toHaveBeenCalledOnce();
});
