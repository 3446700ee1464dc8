import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebRunAck } from '../../../shared/contracts/web-runs/web-run-protocol.ts';
import type { AuthorityBudget } from '../browser/browser-worker-plan.ts';
import { MAX_LEASE_SPAN_MS } from './max-lease-span.ts';

/** What the service says about the time that a run has, in its own time. */
export type LeaseGrant = Pick<WebRunAck, 'serverTime' | 'leaseExpiresAt' | 'deadlineAt'>;

const longestTimerMs = 2_147_483_647;

/**
 * Turns the service's grants into an end in this computer's own time. The clocks need not agree: only differences
 * between the service's instants count, and each from when the request for it was sent.
 */
export class ExecutionLease {
  readonly #end: (error: LocalWebBoundaryError) => void;
  readonly #now: () => number;
  #isClosed = false;
  #latestServerTime = -Infinity;
  #expiresAt = -Infinity;
  #overallDeadline = Infinity;
  #fixedDeadline?: string;
  #expiryCode: AuthorityBudget['reason'] = 'EXECUTION_LEASE_EXPIRED';
  #timer?: NodeJS.Timeout;

  constructor(end: (error: LocalWebBoundaryError) => void, now = () => performance.now()) {
    this.#end = end;
    this.#now = now;
  }

  accept(grant: LeaseGrant, requestStartedAt: number): void {
    if (this.#isClosed) throw new LocalWebBoundaryError('ACCESS_REVOKED');
    const serverTime = Date.parse(grant.serverTime);
    const span = Date.parse(grant.leaseExpiresAt ?? '') - serverTime;
    const untilDeadline = Date.parse(grant.deadlineAt) - serverTime;
    const isSound =
      [span, untilDeadline, requestStartedAt].every(Number.isFinite) &&
      requestStartedAt <= this.#now() &&
      serverTime >= this.#latestServerTime &&
      span <= Math.min(MAX_LEASE_SPAN_MS, untilDeadline) &&
      grant.deadlineAt === (this.#fixedDeadline ?? grant.deadlineAt);
    if (!isSound) this.fail('ACCESS_REVOKED');

    this.#latestServerTime = serverTime;
    this.#fixedDeadline = grant.deadlineAt;
    this.#overallDeadline = Math.min(this.#overallDeadline, requestStartedAt + untilDeadline);
    const leaseEnd = requestStartedAt + span;
    this.#expiryCode = this.#overallDeadline <= leaseEnd ? 'RUN_TIMEOUT' : 'EXECUTION_LEASE_EXPIRED';
    this.#expiresAt = Math.min(this.#overallDeadline, leaseEnd);
    this.#armTimer();
  }

  assertActive(): void {
    if (this.#isClosed) throw new LocalWebBoundaryError('ACCESS_REVOKED');
    if (this.#now() >= this.#expiresAt) this.fail(this.#expiryCode);
  }

  budget(): AuthorityBudget {
    this.assertActive();
    const remainingMs = Math.max(0, Math.floor(this.#expiresAt - this.#now()));
    return { remainingMs, reason: this.#expiryCode };
  }

  expire(code: string): LocalWebBoundaryError {
    this.dispose();
    const error = new LocalWebBoundaryError(code);
    this.#end(error);
    return error;
  }

  fail(code: string): never {
    throw this.expire(code);
  }

  dispose(): void {
    this.#isClosed = true;
    clearTimeout(this.#timer);
  }

  #armTimer(): void {
    clearTimeout(this.#timer);
    const remainingMs = this.#expiresAt - this.#now();
    if (remainingMs <= 0) this.fail(this.#expiryCode);
    const code = this.#expiryCode;
    this.#timer = setTimeout(() => this.expire(code), Math.min(Math.ceil(remainingMs), longestTimerMs));
    this.#timer.unref();
  }
}
