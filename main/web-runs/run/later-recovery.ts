/** The last pause holds for all further attempts. */
const pausesMs = [5000, 15_000, 60_000, 300_000];

/** Recovers again by itself, less and less often, until it has worked or the user signs out. */
export class LaterRecovery {
  readonly #recover: () => Promise<void>;
  /** Names the login, if there is one. */
  readonly #login: () => string | null;
  #attempts = 0;
  #timer: NodeJS.Timeout | undefined;

  constructor(recover: () => Promise<void>, login: () => string | null) {
    this.#recover = recover;
    this.#login = login;
  }

  plan(): void {
    clearTimeout(this.#timer);
    const login = this.#login();
    if (login === null) return;
    const attempt = () => {
      if (this.#login() === login) void this.#recover();
    };
    this.#timer = setTimeout(attempt, pausesMs[this.#attempts] ?? pausesMs.at(-1));
    this.#timer.unref();
    this.#attempts += 1;
  }

  end(): void {
    clearTimeout(this.#timer);
    this.#attempts = 0;
  }
}
