import { setTimeout as wait } from 'node:timers/promises';
import { raceAbort } from '../cancellation/race-abort.ts';

const pausesMs = [1000, 2000, 4000];

/**
 * Repeats a request whose connection broke. The server may have received the first one, so this is only for requests
 * that change nothing when they come twice.
 */
export async function sendAgainWhenBroken<Reply>(
  signal: AbortSignal,
  send: () => Promise<Reply>,
): Promise<Reply> {
  for (const pauseMs of pausesMs) {
    try {
      return await send();
    } catch (error) {
      // What `fetch` and the body of its reply fail with when the connection does.
      if (!(error instanceof TypeError)) throw error;
      await raceAbort(signal, () => wait(pauseMs));
    }
  }
  return send();
}
