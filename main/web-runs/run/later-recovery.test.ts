/*
 * Runs the recovery timer on a faked clock and notes in seconds when an attempt fires. The
 * recovery it hands in plans again at once, as one that failed would.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { LaterRecovery } from './later-recovery.ts';

test('recovery is tried less and less often, until it is told to end or another user signs in', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const begun = Date.now();
  const attempts: number[] = [];
  let login: string | null = 'first';
  const later = new LaterRecovery(
    async () => {
      attempts.push((Date.now() - begun) / 1000);
      later.plan();
    },
    () => login,
  );
  later.plan();
  vi.advanceTimersByTime(300_000);
  // Somebody has tried by hand.
  for (let press = 0; press < 5; press += 1) later.plan();
  vi.advanceTimersByTime(400_000);
  // The pauses add up as 5, 15, 60, 300 and 300 again. The five presses at 300 neither moved the
  // attempt at 380 nor added one.
  expect(attempts).toEqual([5, 20, 80, 380, 680]);
  later.end();
  vi.advanceTimersByTime(3_600_000);
  later.plan();
  // The attempt planned for the first login comes due, finds another one and does nothing.
  login = 'second';
  vi.advanceTimersByTime(3_600_000);
  expect(attempts).toHaveLength(5);
  const next = Date.now();
  later.plan();
  vi.advanceTimersByTime(20_000);
  expect(attempts.slice(5)).toEqual([5, 20].map((seconds) => (next - begun) / 1000 + seconds));
});
