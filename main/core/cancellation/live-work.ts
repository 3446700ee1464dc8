/** What runs for somebody and has to stop with him. */
export class LiveWork {
  readonly #running = new Set<AbortController>();

  begin(): AbortController {
    const controller = new AbortController();
    this.#running.add(controller);
    return controller;
  }

  end(controller: AbortController): void {
    this.#running.delete(controller);
  }

  async run<Result>(work: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
    const controller = this.begin();
    try {
      // Without `await` the controller would leave the set at once, and `abortAll` would miss work
      // still running.
      return await work(controller.signal);
    } finally {
      this.end(controller);
    }
  }

  abortAll(reason?: Error): void {
    // The copy leaves out work that an abort listener begins during the loop.
    for (const controller of [...this.#running]) controller.abort(reason);
  }
}
