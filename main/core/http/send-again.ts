import { isTimeLimit } from '../cancellation/cancellation.ts';
import { raceAbort } from '../cancellation/race-abort.ts';

const pausesMs = [1000, 2000, 4000];
const longestPauseMs = 4000;

/**
 * Repeats a request whose connection broke. The server may have received the first one, so this is only for requests
 * that change nothing when they come twice.
 */
export function sendAgainWhenBroken<Reply>(signal: AbortSignal, send: () => Promise<Reply>): Promise<Reply> {
  // What `fetch` and the body of its reply fail with when the connection does.
  return sendAgain(signal, send, (error) => error instanceof TypeError);
}

/** Repeats a request up to three times, or after each of the given pauses, for as long as its failure `mayPass`. */
export async function sendAgain<Reply>(
  signal: AbortSignal,
  send: () => Promise<Reply>,
  mayPass: (error: unknown) => boolean,
  pauses: readonly number[] = pausesMs,
): Promise<Reply> {
  for (const pauseMs of pauses) {
    try {
      return await send();
    } catch (error) {
      if (!mayPass(error)) throw error;
      await pause(signal, pauseMs);
    }
  }
  return send();
}

/** Whether the server has said nothing at all: the connection broke, or the time for an answer ran out. */
export function isUnanswered(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  // `fetch` tells what broke as the cause; a slip in our own code has none, and must not be tried for ever.
  const isBroken =
    error instanceof TypeError && (error.cause !== undefined || error.message === 'terminated');
  return isBroken || isTimeLimit(error) || isUnanswered(error.cause);
}

/** As `sendAgainWhenBroken`, for as long as it takes: only the signal ends it. */
export async function sendUntilAnswered<Reply>(
  signal: AbortSignal,
  send: () => Promise<Reply>,
): Promise<Reply> {
  for (let attempt = 0; ; attempt += 1) {
    try {
      return await send();
    } catch (error) {
      signal.throwIfAborted();
      if (!isUnanswered(error)) throw error;
      const pauseMs = pausesMs[attempt] ?? longestPauseMs;
      await pause(signal, pauseMs);
    }
  }
}

const pause = (signal: AbortSignal, ms: number) =>
  raceAbort(signal, () => new Promise<void>((resolve) => setTimeout(resolve, ms)));
