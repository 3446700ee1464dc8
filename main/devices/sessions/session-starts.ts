import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { Transport } from '../webdriver/appium-connection.ts';

/**
 * When a client gives up the start of a session, the automation server goes on with it. This transport still waits for
 * the answer, and until it has come nobody can say that the device is free.
 */
export class SessionStarts {
  readonly #send: Transport;
  #latest: Promise<unknown> = Promise.resolve();

  constructor(send: Transport = fetch) {
    this.#send = send;
  }

  readonly transport: Transport = (url, { signal, ...request }) => {
    if (request.method !== 'POST' || !url.endsWith('/session'))
      return this.#send(url, { ...request, signal });
    const answer = this.#send(url, request);
    this.#latest = answer.then(
      async ({ body }) => {
        if (signal?.aborted) await body?.cancel();
      },
      () => {},
    );
    return signal ? raceAbort(signal, () => answer) : answer;
  };

  /** Completes once every start has been answered. */
  async haveBeenAnswered(signal: AbortSignal): Promise<void> {
    await raceAbort(signal, () => this.#latest);
  }
}
