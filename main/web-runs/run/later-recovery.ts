/** The last pause holds for all further attempts. */
const pausesMs = [5000, 15_000, 60_000, 300_000];

/** Recovers again by itself, less and less often, until it has worked or the user signs out. */
export class LaterRecovery {
  readonly #recover: () => Promise<void>;
  /** Names the login, if there is one. */
  readonly #readLogin: () => string | null;
  /** Under which the attempts are made. */
  #login: string | null = null;
  #attempts = 0;
  #timer: NodeJS.Timeout | undefined;

  constructor(recover: () => Promise<void>, readLogin: () => string | null) {
    this.#recover = recover;
    this.#readLogin = readLogin;
  }

  /** An attempt that is planned stays: what the user does meanwhile must not put it off. */
  plan(): void {
    const login = this.#readLogin();
    if (login !== this.#login) this.end();
    this.#login = login;
    if (login === null || this.#timer) return;
    const attempt = () => {
      this.#timer = undefined;
      if (this.#readLogin() === login) void this.#recover();
    };
    this.#timer = setTimeout(attempt, pausesMs[this.#attempts] ?? pausesMs.at(-1));
    this.#timer.unref();
    this.#attempts += 1;
  }

  end(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#attempts = 0;
  }
}
