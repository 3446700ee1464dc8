/** Stops what runs, for a bounded time, and then quits: once, however often it is asked. */
export class QuitCoordinator {
  readonly #stop: () => Promise<unknown>;
  readonly #quit: () => void;
  readonly #timeoutMs: number;
  #pending: Promise<void> | undefined;
  #ready = false;

  constructor(stop: () => Promise<unknown>, quit: () => void, timeoutMs = 20_000) {
    if (!Number.isInteger(timeoutMs) || timeoutMs < 1 || timeoutMs > 30_000) {
      throw new Error('INVALID_QUIT_TIMEOUT');
    }
    this.#stop = stop;
    this.#quit = quit;
    this.#timeoutMs = timeoutMs;
  }

  /** Whether the stop phase is over, so that the application may really quit. */
  get canQuit(): boolean {
    return this.#ready;
  }

  requestQuit(): Promise<void> {
    this.#pending ??= this.#run();
    return this.#pending;
  }

  async #run(): Promise<void> {
    const expired = Promise.withResolvers<void>();
    const timer = setTimeout(expired.resolve, this.#timeoutMs);
    // A stop that fails must not keep the user from quitting.
    const stopped = (async () => this.#stop())().catch(() => {});
    await Promise.race([stopped, expired.promise]);
    clearTimeout(timer);
    this.#ready = true;
    this.#quit();
  }
}
