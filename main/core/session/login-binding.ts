import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { joinSignals } from '../cancellation/cancellation.ts';
import type { LocalIdentity } from './local-identity.ts';
import { type DesktopSessionRecord, msUntilExpiry } from './session-record.ts';
import type { UserSession } from './user-session.ts';

const longestTimerMs = 2 ** 31 - 1;

/** Ties work to the login under which it begins: the work ends with it and never acts for the next one. */
export class LoginBinding {
  readonly identity: Readonly<LocalIdentity>;
  /** Fires when the caller cancels, the work is disposed of or the login ends. */
  readonly signal: AbortSignal;

  readonly #session: UserSession;
  readonly #controller: AbortController;
  readonly #generation: number;
  /** Renewing the token replaces the record; the login stays the same. */
  #record: DesktopSessionRecord;
  #deadline: number;
  #timer: NodeJS.Timeout | undefined;

  constructor(session: UserSession, callerSignal: AbortSignal) {
    const record = session.requireRecord();
    if (!record) throw new DiscoveryContractError('SESSION_EXPIRED');
    this.#session = session;
    this.#generation = session.generation;
    this.#record = record;
    this.#deadline = monotonicExpiry(record);
    this.identity = Object.freeze({ userId: record.session.userId, serverUrl: session.serverUrl });

    this.#controller = session.handles.begin();
    this.signal = joinSignals(callerSignal, this.#controller.signal);
    this.signal.addEventListener('abort', this.dispose, { once: true });
    session.acceptedListeners.add(this.#watchExpiry);
    this.#watchExpiry();
    if (this.signal.aborted) this.dispose();
  }

  get record(): DesktopSessionRecord {
    return this.#record;
  }

  readonly assertIdentity = (): void => {
    if (this.#isCurrent()) return;
    const expired = new DiscoveryContractError('SESSION_EXPIRED');
    this.#end(expired);
    throw expired;
  };

  readonly dispose = (): void => this.#end();

  #end(reason?: Error): void {
    clearTimeout(this.#timer);
    this.#session.acceptedListeners.delete(this.#watchExpiry);
    this.#session.handles.end(this.#controller);
    this.#controller.abort(reason);
  }

  #isCurrent(): boolean {
    const session = this.#session;
    const isSameLogin =
      !this.signal.aborted && session.generation === this.#generation && session.isCurrentLogin(this.#record);
    const record = isSameLogin ? session.requireRecord() : null;
    if (!record) return false;
    if (record !== this.#record) {
      this.#record = record;
      this.#deadline = monotonicExpiry(record);
    }
    return performance.now() < this.#deadline;
  }

  readonly #watchExpiry = (): void => {
    clearTimeout(this.#timer);
    if (!this.#isCurrent()) {
      this.#end(new DiscoveryContractError('SESSION_EXPIRED'));
      return;
    }
    const delay = Math.ceil(this.#deadline - performance.now());
    this.#timer = setTimeout(this.#watchExpiry, Math.min(Math.max(delay, 1), longestTimerMs)).unref();
  };
}

/** Setting the computer's clock back must not prolong a session. */
function monotonicExpiry({ session }: DesktopSessionRecord): number {
  return performance.now() + msUntilExpiry(session);
}
