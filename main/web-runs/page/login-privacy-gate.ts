import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';

/** Lets something of the page out only while no login is under way. What was begun before a login is thrown away. */
export class LoginPrivacyGate {
  readonly #assertCurrent: () => Promise<void>;
  #phase: 'LOGIN' | 'READY' | 'ENDED' = 'LOGIN';
  #revision = 0;

  constructor(assertCurrent: () => Promise<void>) {
    this.#assertCurrent = assertCurrent;
  }

  enterLogin(): void {
    if (this.#phase === 'ENDED') throw new LocalWebBoundaryError('EXECUTION_ENDED');
    this.#moveTo('LOGIN');
  }

  async completeLogin(check: () => boolean | Promise<boolean>): Promise<void> {
    this.enterLogin();
    const revision = this.#revision;
    await this.#assertCurrent();
    if (!(await check())) throw new LocalWebBoundaryError('LOGIN_PRIVACY_REQUIRED');
    await this.#assertCurrent();
    this.#assertUnmoved(revision);
    this.#phase = 'READY';
  }

  async read<Output>(produce: () => Promise<Output>): Promise<Output> {
    if (this.#phase !== 'READY') throw new LocalWebBoundaryError('LOGIN_PRIVACY_REQUIRED');
    const revision = this.#revision;
    await this.#assertCurrent();
    this.#assertUnmoved(revision);
    const output = await produce();
    await this.#assertCurrent();
    this.#assertUnmoved(revision);
    return output;
  }

  end(): void {
    this.#moveTo('ENDED');
  }

  #moveTo(phase: 'LOGIN' | 'ENDED'): void {
    this.#phase = phase;
    this.#revision += 1;
  }

  #assertUnmoved(revision: number): void {
    if (revision !== this.#revision) throw new LocalWebBoundaryError('OUTPUT_SUPERSEDED');
  }
}
