/** What has led out of the explored app, or to a screen that can't be explored, during a session, and is not to be done again. */
export class WaysOut {
  readonly #refused = new Set<string>();
  /** The last action, as long as the app was not seen again after it. */
  #last: string | undefined;
  /** Whether the app has begun anew since it was last seen. */
  #isAnew = false;

  begin(action: string): void {
    this.#last = action;
  }

  /** The app is still in front. */
  settle(): void {
    this.#last = undefined;
    this.#isAnew = false;
  }

  /** The app is not to be seen. If an action has brought that about, it is refused from now on. */
  refuseLast(): void {
    if (this.#last) this.#refused.add(this.#last);
  }

  /** Returns false if this was tried before and the app was not seen since, as one that protects all its screens. */
  mayBeginAnew(): boolean {
    const isFirst = !this.#isAnew;
    this.#isAnew = true;
    return isFirst;
  }

  isRefused(action: string): boolean {
    return this.#refused.has(action);
  }
}
