import { z } from 'zod';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { readBounded } from '../../core/http/read-bounded.ts';
import type { Transport } from '../webdriver/appium-connection.ts';
import { firstSessionMs, leftSessionMs } from '../webdriver/session-start-timeout.ts';

const endLimitMs = 30_000;
const largestReply = 1_048_576;
const tooLarge = () => new Error('INVALID_SESSION_REPLY');
/** A server may tell a refusal also under a status of success. */
const Created = z.object({
  value: z.union([z.object({ sessionId: z.string().min(1) }), z.object({ error: z.string() })]),
});

/** What the automation server was asked to begin on each device and has not answered yet, whoever asked for it. */
const unanswered = new Map<string, Promise<unknown>>();

/** When the answer to a start on each device was lost. What came of it ends by itself. */
const lostAt = new Map<string, number>();
const longestLossMs = firstSessionMs.ios + leftSessionMs;

export const areAllStartsAnswered = () => unanswered.size === 0;

/**
 * When a client gives up the start of a session, the automation server goes on with it. This transport still waits for
 * the answer, and until it has come nobody can say that the device is free.
 */
export class SessionStarts {
  readonly #device: string;
  readonly #send: Transport;

  constructor({ serverUrl, deviceId }: { serverUrl: string; deviceId: string }, send: Transport = fetch) {
    this.#device = JSON.stringify([serverUrl, deviceId]);
    this.#send = send;
  }

  readonly transport: Transport = (url, { signal, ...request }) => {
    if (request.method !== 'POST' || !url.endsWith('/session'))
      return this.#send(url, { ...request, signal });
    const answer = this.#send(url, request);
    const answered = answer
      .then((reply) => (signal?.aborted ? this.#endLate(url, reply) : undefined))
      .catch(() => {
        lostAt.set(this.#device, performance.now());
      });
    const all = Promise.all([answered, unanswered.get(this.#device)]).finally(() => {
      if (unanswered.get(this.#device) === all) unanswered.delete(this.#device);
    });
    unanswered.set(this.#device, all);
    return signal ? raceAbort(signal, () => answer) : answer;
  };

  get areAnswered(): boolean {
    return !unanswered.has(this.#device);
  }

  /** Whether the server may hold a session that nobody can name, as its answer never came. */
  get isAnyLost(): boolean {
    const moment = lostAt.get(this.#device);
    return moment !== undefined && performance.now() - moment < longestLossMs;
  }

  /** Completes once every start has been answered. */
  async haveBeenAnswered(signal: AbortSignal): Promise<void> {
    await raceAbort(signal, () => unanswered.get(this.#device));
  }

  /** Nobody else learns of this session, and not every server lists those that it has. */
  async #endLate(url: string, { ok, body }: Response): Promise<void> {
    if (!ok || !body) return body?.cancel();
    const { value } = Created.parse(JSON.parse((await readBounded(body, largestReply, tooLarge)).toString()));
    if (!('sessionId' in value)) return;
    const ended = await this.#send(`${url}/${encodeURIComponent(value.sessionId)}`, {
      method: 'DELETE',
      signal: timeLimit(endLimitMs),
    });
    await ended.body?.cancel();
    if (!ended.ok) throw new Error('SESSION_NOT_ENDED');
  }
}
