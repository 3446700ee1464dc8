import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { LeaseHeartbeatRequest } from '../../../shared/contracts/discovery/discovery-runtime.ts';
import { TransientLeaseError } from './post-lease-renewal.ts';
import { RunLeaseKeeper } from './run-lease-keeper.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] }));
afterEach(() => void vi.useRealTimers());

const leaseMs = 30_000;
const down = () => Promise.reject(new TransientLeaseError('SERVER'));
const refuse = (code: 'AI_UNAVAILABLE' | 'VERSION_CONFLICT') => () =>
  Promise.reject(new DiscoveryContractError(code));
const after = (ms: number) => new Promise<void>((resolve) => void setTimeout(resolve, ms));

/** A lease at a service that takes each renewal as it is told, and grants it otherwise. */
function hold() {
  const fence = { expectedRunVersion: 2, executionEpoch: 1 };
  const asked: { at: number; sequence: number; version: number }[] = [];
  const service: { take: () => Promise<unknown> } = { take: async () => {} };
  const start = performance.now();
  const lease = new RunLeaseKeeper({
    projectId: 'p1',
    fence: () => fence,
    async renew({ agentSequence, expectedRunVersion }: LeaseHeartbeatRequest) {
      const at = (performance.now() - start) / 1000;
      asked.push({ at, sequence: agentSequence, version: expectedRunVersion });
      await service.take();
      const [serverTime, leaseExpiresAt] = [0, leaseMs].map((ms) => new Date(ms).toISOString());
      return { runId: 'run1', agentSequence, serverTime, leaseExpiresAt, replayed: false } as never;
    },
  });
  return { lease, fence, asked, service, times: () => asked.map(({ at }) => at) };
}

test('renews every ten seconds, and tries one renewal again for as long as the lease lasts', async () => {
  const { lease, service, asked, times } = hold();
  await lease.start();
  await vi.advanceTimersByTimeAsync(10_000);
  service.take = down;
  await vi.advanceTimersByTimeAsync(13_000);
  expect(times()).toEqual([0, 10, 20, 21, 23]);
  expect(new Set(asked.slice(2).map(({ sequence }) => sequence))).toEqual(new Set([3]));
  expect(() => lease.command()).not.toThrow();
  await vi.advanceTimersByTimeAsync(16_000);
  expect(times().slice(5)).toEqual([27, 31, 35]);
  expect([lease.signal.aborted, lease.failureCode]).toEqual([true, 'LEASE_RENEWAL_FAILED']);
});

test.each([
  ['is down', down, 'LEASE_RENEWAL_FAILED'],
  ['says why not', refuse('AI_UNAVAILABLE'), 'AI_UNAVAILABLE'],
])('a service that %s from the start grants nothing and is asked once', async (_, take, code) => {
  const { lease, service, asked } = hold();
  service.take = take;
  await expect(lease.start()).rejects.toMatchObject({ code });
  expect([asked.length, lease.everGranted, lease.failureCode]).toEqual([1, false, code]);
});

test('a write may take longer than the lease lasts, and renewals that it overtakes do no harm', async () => {
  const { lease, service, fence, asked } = hold();
  await lease.start();
  const write = lease.transition(async () => {
    await after(100_000);
    fence.expectedRunVersion += 1;
  });
  await expect(lease.transition(async () => {})).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
  await vi.advanceTimersByTimeAsync(85_000);
  service.take = refuse('VERSION_CONFLICT');
  await vi.advanceTimersByTimeAsync(14_000);
  service.take = async () => {};
  const gate = lease.beforeCommand();
  await vi.advanceTimersByTimeAsync(1000);
  await Promise.all([write, gate]);
  expect(asked.at(-1)?.version).toBe(3);
  expect(lease.command()).toMatchObject(fence);
});

test('a stop ends the lease at once and waits for what is under way, but not for ever', async () => {
  const { lease } = hold();
  await lease.start();
  lease.transition(() => after(60_000)).catch(() => {});
  await vi.advanceTimersByTimeAsync(0);
  const drained = lease.retireAndDrain();
  expect(lease.signal.aborted).toBe(true);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await drained).toBe(false);
  expect(() => lease.command()).toThrow('LEASE_LOST');
  await vi.advanceTimersByTimeAsync(55_000);
  expect(await lease.retireAndDrain()).toBe(true);
});
