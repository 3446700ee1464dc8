/*
 * Checks when a lease lets an attempt begin, how long it survives silence and what ends it at
 * once. A mocked `post` plays the server's replies, fake timers drive the lease's retries and
 * deadlines, and an aborted signal shows that the lease has called its stop callback.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { localAttempt } from '../outbox/outbox-records.fixture.ts';
import type { AgentClient, AgentReply } from './agent-client.ts';
import { AttemptLease } from './attempt-lease.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const granted: AgentReply = { outcome: 'answered', data: { renewed: true, cancelRequested: false } };
const unanswered: AgentReply = { outcome: 'unanswered' };

/**
 * The signal that `stop` aborts is also the one given to `take`, so a stop before the first grant
 * would end the waiting too.
 */
function setUp() {
  const post = vi.fn(async (): Promise<AgentReply> => granted);
  const stopped = new AbortController();
  const lease = new AttemptLease({ post } as unknown as AgentClient, localAttempt(), () => stopped.abort());
  return { lease, post, signal: stopped.signal };
}

test('nothing begins before the server has granted the attempt, however long it cannot be reached', async () => {
  const { lease, post, signal } = setUp();
  post.mockResolvedValue(unanswered);
  const begin = vi.fn();
  void lease.take(signal).then(begin);
  await vi.advanceTimersByTimeAsync(120_000);
  expect(begin).not.toHaveBeenCalled();
  post.mockResolvedValue(granted);
  await vi.advanceTimersByTimeAsync(2000);
  expect(begin).toHaveBeenCalled();
  expect(signal.aborted).toBe(false);
  lease.end();
});

// After the grant at 0 s, the retry at 36 s is granted and moves the deadline to 76 s: the attempt
// still runs at 70 s and is stopped by 80 s.
test('an attempt outlives some silence, but not a long one', async () => {
  const { lease, post, signal } = setUp();
  await lease.take(signal);
  post.mockResolvedValue(unanswered);
  await vi.advanceTimersByTimeAsync(35_000);
  post.mockResolvedValueOnce(granted);
  await vi.advanceTimersByTimeAsync(35_000);
  expect(signal.aborted).toBe(false);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(signal.aborted).toBe(true);
  expect(lease.isOverdue).toBe(true);
  lease.end();
});

test.each<AgentReply>([
  { outcome: 'refused' },
  { outcome: 'answered', data: { renewed: false, cancelRequested: false } },
  { outcome: 'answered', data: { renewed: true, cancelRequested: true } },
])('an attempt ends at once when the server says %j', async (reply) => {
  // The first renewal comes 10 s after the grant, so one step of the clock delivers the reply.
  const { lease, post, signal } = setUp();
  await lease.take(signal);
  post.mockResolvedValue(reply);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(signal.aborted).toBe(true);
  lease.end();
});
