import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { Transport } from '../webdriver/appium-connection.ts';

/** What the automation server was asked to begin on each device and has not answered yet, whoever asked for it. */
const unanswered = new Map<string, Promise<unknown>>();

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
    const answered = answer.then(
      async ({ body }) => {
        if (signal?.aborted) await body?.cancel();
      },
      () => {},
    );
    const all = Promise.all([answered, unanswered.get(this.#device)]).finally(() => {
      if (unanswered.get(this.#device) === all) unanswered.delete(this.#device);
    });
    unanswered.set(this.#device, all);
    return signal ? raceAbort(signal, () => answer) : answer;
  };

  get areAnswered(): boolean {
    return !unanswered.has(this.#device);
  }

  /** Completes once every start has been answered. */
  async haveBeenAnswered(signal: AbortSignal): Promise<void> {
    await raceAbort(signal, () => unanswered.get(this.#device));
  }
}
