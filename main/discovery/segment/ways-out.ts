/** What has led out of the explored app during a session, and is not to be done again. */
export class WaysOut {
  readonly #refused = new Set<string>();
  /** The last action, as long as the app was not seen again after it. */
  #last: string | undefined;

  begin(action: string): void {
    this.#last = action;
  }

  /** The app is still in front. */
  settle(): void {
    this.#last = undefined;
  }

  /** Another app is in front. If an action has brought it there, it is refused from now on. */
  refuseLast(): void {
    if (this.#last) this.#refused.add(this.#last);
  }

  isRefused(action: string): boolean {
    return this.#refused.has(action);
  }
}
