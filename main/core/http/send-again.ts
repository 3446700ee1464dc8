import { setTimeout as wait } from 'node:timers/promises';
import { raceAbort } from '../cancellation/race-abort.ts';

const pausesMs = [1000, 2000, 4000];

/**
 * Sends a request again whose connection broke: nobody knows whether the server got it. Only for requests that name what
 * they are about, so that the server does it once.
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
