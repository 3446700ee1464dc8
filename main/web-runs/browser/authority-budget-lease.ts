import { randomUUID } from 'node:crypto';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { AuthorityBudget } from './browser-worker-plan.ts';

/**
 * The time that a helper process may go on without asking again. It counts from the moment of the question, so an
 * answer that travelled for long grants no more than was meant.
 */
export class AuthorityBudgetLease {
  readonly #end: (reason: AuthorityBudget['reason']) => void;
  readonly #now: () => number;
  #pending: { id: string; started: number } | null = null;
  #timer: NodeJS.Timeout | undefined;
  #isClosed = false;
  #expires = Number.NEGATIVE_INFINITY;
  #reason: AuthorityBudget['reason'] = 'EXECUTION_LEASE_EXPIRED';

  constructor(end: (reason: AuthorityBudget['reason']) => void, now: () => number = () => performance.now()) {
    this.#end = end;
    this.#now = now;
  }

  /** The id under which to ask; `null` while an answer is awaited, and after the end. */
  request(): string | null {
    if (this.#isClosed || this.#pending) return null;
    this.#pending = { id: randomUUID(), started: this.#now() };
    return this.#pending.id;
  }

  /** Whether the answer still leaves any time. */
  accept(id: string, budget: AuthorityBudget): boolean {
    const { remainingMs, reason } = AuthorityBudget.parse(budget);
    if (this.#isClosed || this.#pending?.id !== id) throw new LocalWebBoundaryError('ACCESS_REVOKED');
    this.#expires = this.#pending.started + remainingMs;
    this.#pending = null;
    this.#reason = reason;
    clearTimeout(this.#timer);
    const restMs = this.#expires - this.#now();
    if (restMs <= 0) {
      this.#expire();
      return false;
    }
    this.#timer = setTimeout(() => this.#expire(), Math.ceil(restMs)).unref();
    return true;
  }

  assertActive(): void {
    if (!this.#isClosed && this.#now() < this.#expires) return;
    this.#expire();
    throw new LocalWebBoundaryError(this.#reason);
  }

  /** The time that may be passed on to a process that asks this one. */
  budget(): AuthorityBudget {
    this.assertActive();
    return { remainingMs: Math.max(0, Math.floor(this.#expires - this.#now())), reason: this.#reason };
  }

  dispose(): void {
    this.#isClosed = true;
    this.#pending = null;
    clearTimeout(this.#timer);
  }

  #expire(): void {
    if (this.#isClosed) return;
    this.dispose();
    this.#end(this.#reason);
  }
}
