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

  abortAll(reason?: Error): void {
    for (const controller of [...this.#running]) controller.abort(reason);
  }
}
