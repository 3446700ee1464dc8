import { raceAbort } from '../cancellation/race-abort.ts';
import { isBrokenConnection, isConnectionError } from './passing-failure.ts';

const pausesMs = [1000, 2000, 4000];
const longestPauseMs = 4000;

/**
 * Repeats a request whose connection broke. The server may have received the first one, so this is only for requests
 * that change nothing when they come twice.
 */
export function sendAgainWhenBroken<Reply>(signal: AbortSignal, send: () => Promise<Reply>): Promise<Reply> {
  return sendAgain(signal, send, isConnectionError);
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
  return error instanceof Error && (isBrokenConnection(error) || isUnanswered(error.cause));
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
