import { raceAbort } from '../../core/cancellation/race-abort.ts';

/** Time that no change of the wall clock touches, and what waits for it. */
export type Clock = {
  now(): number;
  /** Runs a callback later, unless the returned function is called before. */
  after(ms: number, callback: () => void): () => void;
};

export const systemClock: Clock = {
  now: () => performance.now(),
  after(ms, callback) {
    const timer = setTimeout(callback, ms);
    return () => clearTimeout(timer);
  },
};

export async function pause(clock: Clock, ms: number, signal: AbortSignal): Promise<void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  const cancel = clock.after(ms, resolve);
  await raceAbort(signal, () => promise).finally(cancel);
}
