import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AuthorityBudgetLease } from './authority-budget-lease.ts';
import type { AuthorityBudget } from './browser-worker-plan.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const budget = (remainingMs: number): AuthorityBudget => ({ remainingMs, reason: 'RUN_TIMEOUT' });

function setUp() {
  const ended: string[] = [];
  const lease = new AuthorityBudgetLease((reason) => ended.push(reason));
  const accept = (remainingMs: number, answeredAfterMs = 0) => {
    const id = lease.request() ?? '';
    vi.advanceTimersByTime(answeredAfterMs);
    return lease.accept(id, budget(remainingMs));
  };
  return { lease, ended, accept };
}

test('a budget counts from the question and is renewed by the next', () => {
  const { lease, ended, accept } = setUp();
  expect(() => lease.accept('0', budget(1000))).toThrow('ACCESS_REVOKED');
  expect(accept(1000, 400)).toBe(true);
  expect(lease.budget()).toEqual(budget(600));
  vi.advanceTimersByTime(599);
  expect(accept(1000)).toBe(true);
  vi.advanceTimersByTime(999);
  expect(ended).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(ended).toEqual(['RUN_TIMEOUT']);
  expect(lease.request()).toBe(null);
  expect(() => lease.budget()).toThrow('RUN_TIMEOUT');
  expect(ended).toHaveLength(1);
});

test('an answer that took longer than it grants ends the lease', () => {
  const { ended, accept } = setUp();
  expect(accept(1000, 1000)).toBe(false);
  expect(ended).toEqual(['RUN_TIMEOUT']);
});

test('what was never granted is over, and only the pending question may be answered', () => {
  const { lease, ended } = setUp();
  const id = lease.request() ?? '';
  expect(lease.request()).toBe(null);
  expect(() => lease.accept('another', budget(1000))).toThrow('ACCESS_REVOKED');
  expect(lease.accept(id, budget(1000))).toBe(true);
  lease.dispose();
  vi.advanceTimersByTime(2000);
  expect(ended).toEqual([]);
  expect(() => new AuthorityBudgetLease(() => {}).assertActive()).toThrow('EXECUTION_LEASE_EXPIRED');
});
