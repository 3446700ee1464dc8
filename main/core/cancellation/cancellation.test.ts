/*
 * Checks which reason survives when signals are joined, and what a race does with a cancellation
 * before and during the work.
 */
import { expect, test, vi } from 'vitest';
import { isTimeLimit, joinSignals, timeLimit } from './cancellation.ts';
import { raceAbort } from './race-abort.ts';

test('a joined signal tells a time limit from a stop', async () => {
  const stop = new AbortController();
  const limited = joinSignals(stop.signal, undefined, timeLimit(0));
  await vi.waitFor(() => expect(limited.aborted).toBe(true));
  // A signal keeps its first reason, so this later stop must not hide the time limit.
  stop.abort(new Error('stopped'));
  expect(isTimeLimit(limited.reason)).toBe(true);
  expect(isTimeLimit(joinSignals(stop.signal, timeLimit(0)).reason)).toBe(false);
});

test('work that loses against a cancellation is left alone', async () => {
  const stop = new AbortController();
  const work = Promise.withResolvers<void>();
  const race = raceAbort(stop.signal, () => work.promise);
  stop.abort('no error');
  await expect(race).rejects.toThrow('LEASE_LOST');
  // The race has already taken up this promise, so its late rejection does not count as unhandled.
  work.reject(new Error('late'));

  const start = vi.fn();
  await expect(raceAbort(AbortSignal.abort(new Error('before')), start)).rejects.toThrow('before');
  expect(start).not.toHaveBeenCalled();
});
