import { setTimeout as wait } from 'node:timers/promises';

const betweenTriesMs = 1000;

/** Sweeps until no session is left; only the signal ends the tries, and then nothing is proven. */
export async function proveSessionGone(
  sweep: (signal: AbortSignal) => Promise<unknown>,
  signal: AbortSignal,
): Promise<void> {
  for (;;) {
    try {
      await sweep(signal);
      return;
    } catch {
      // A device that was pulled out may refuse the first try, and be known to be gone by the next.
      await wait(betweenTriesMs, undefined, { signal });
    }
  }
}
