import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { QuitCoordinator } from './quit-coordinator.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('refuses a time-out that would never or not reliably end the wait', () => {
  const create = (timeoutMs: number) => new QuitCoordinator(async () => {}, vi.fn(), timeoutMs);
  for (const timeoutMs of [0, 1.5, 30_001, Number.NaN])
    expect(() => create(timeoutMs)).toThrow('INVALID_QUIT_TIMEOUT');
  for (const timeoutMs of [1, 30_000]) expect(create(timeoutMs).canQuit).toBe(false);
});

test('quits after 20 seconds although the stop hangs', async () => {
  const quit = vi.fn();
  const coordinator = new QuitCoordinator(() => new Promise(() => {}), quit);
  const done = coordinator.requestQuit();
  await vi.advanceTimersByTimeAsync(19_999);
  expect([quit.mock.calls.length, coordinator.canQuit]).toEqual([0, false]);
  await vi.advanceTimersByTimeAsync(1);
  await done;
  expect([quit.mock.calls.length, coordinator.canQuit]).toEqual([1, true]);
});

test.each([
  ['rejects', () => Promise.reject(new Error('lost'))],
  [
    'throws at once',
    () => {
      throw new Error('broken');
    },
  ],
])('stops and quits once for three requests, also when the stop %s', async (_case, fail) => {
  const stop = vi.fn(fail);
  const quit = vi.fn();
  const coordinator = new QuitCoordinator(stop, quit);
  const requests = [coordinator.requestQuit(), coordinator.requestQuit()];
  await Promise.all(requests);
  await coordinator.requestQuit();
  expect(requests[0]).toBe(requests[1]);
  expect([stop.mock.calls.length, quit.mock.calls.length]).toEqual([1, 1]);
});
