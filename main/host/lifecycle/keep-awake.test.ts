import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WorkerState } from '../../../shared/contracts/mobile-runs/worker-state.ts';
import { keepAwakeForWork } from './keep-awake.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('keeps the computer awake from the first of several runs to a while after the last, and not for an agent or a batch that only waits', () => {
  let blockers = 0;
  let status: WorkerState['status'] = 'polling';
  const work = {
    activity: { isBatchRunning: false },
    jobWorker: { getState: () => ({ status }) },
    discoveryController: { isBusy: () => false },
    webRunService: { isRunning: () => false },
  };
  const end = keepAwakeForWork(work, () => {
    blockers += 1;
    return () => {
      blockers -= 1;
    };
  });
  const during = (seconds: number, next: WorkerState['status']) => {
    status = next;
    vi.advanceTimersByTime(seconds * 1000);
    return blockers;
  };

  expect(during(600, 'polling')).toBe(0);
  expect([during(600, 'running'), during(20, 'polling'), during(60, 'running')]).toEqual([1, 1, 1]);
  expect(during(60, 'polling')).toBe(0);
  work.activity.isBatchRunning = true;
  expect(during(600, 'polling')).toBe(1);
  expect([during(60, 'running'), during(900, 'polling'), during(60, 'running')]).toEqual([1, 1, 1]);
  expect([during(900, 'polling'), during(900, 'blocked')]).toEqual([1, 0]);
  expect(during(60, 'running')).toBe(1);
  end();
  expect(during(600, 'running')).toBe(0);
});
