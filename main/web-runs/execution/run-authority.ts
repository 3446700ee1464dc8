import { isDeepStrictEqual } from 'node:util';
import { DateTime } from '../../../shared/contracts/date-time.ts';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { WebRunEvent } from '../../../shared/contracts/web-runs/web-run-event.ts';
import { WebRunAck } from '../../../shared/contracts/web-runs/web-run-protocol.ts';
import { createOperationQueue } from '../../core/activity/operation-queue.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import type { AuthorityBudget } from '../browser/browser-worker-plan.ts';
import { ExecutionLease, type LeaseGrant } from './execution-lease.ts';
import type { AuthorityPurpose } from './web-execution.ts';
import { WebExecutionScope } from './web-execution-scope.ts';

export type RunAuthorityInput = {
  runId: string;
  scope: WebExecutionScope;
  deadlineAt: string;
  initialGrant: LeaseGrant;
  /** By this process's monotonic clock. */
  claimRequestStartedAt: number;
  signal: AbortSignal;
  /** Fails unless the run is still the one that this computer works on. */
  assertLocalCurrent: () => void | Promise<void>;
  heartbeat: () => Promise<WebRunAck>;
  appendEvents: (events: WebRunEvent[]) => Promise<WebRunAck>;
};

/**
 * The right of a claimed run to act. It asks the service before each step, and ends for good with the first refusal,
 * with the run's time, or with the run. The reason of its signal tells which. If a request failed without a refusal,
 * that failure is the reason's `cause`.
 */
export class RunAuthority {
  readonly signal: AbortSignal;
  readonly #input: RunAuthorityInput;
  readonly #scope: WebExecutionScope;
  readonly #now: () => number;
  readonly #ended = new AbortController();
  readonly #lease: ExecutionLease;
  readonly #enqueue = createOperationQueue();
  #pendingCheck: Promise<void> | undefined;
  #hasFailed = false;

  constructor(input: RunAuthorityInput, now = () => performance.now()) {
    this.#input = input;
    this.#now = now;
    this.#scope = WebExecutionScope.parse(input.scope);
    DateTime.parse(input.deadlineAt);
    this.signal = joinSignals(input.signal, this.#ended.signal);
    this.#lease = new ExecutionLease((error) => this.#end(error), now);
    if (input.initialGrant.deadlineAt !== input.deadlineAt) throw new LocalWebBoundaryError('INPUT_INVALID');
    this.#lease.accept(input.initialGrant, input.claimRequestStartedAt);
    if (this.signal.aborted) this.#lease.dispose();
    this.signal.addEventListener('abort', () => this.#lease.dispose(), { once: true });
  }

  /** Sends one heartbeat, which is shared by all who ask while it is on its way. */
  async assertCurrent(_purpose: AuthorityPurpose, scope: WebExecutionScope): Promise<void> {
    await this.#assertLocal(scope);
    this.#pendingCheck ??= this.#renew().finally(() => {
      this.#pendingCheck = undefined;
    });
    await this.#pendingCheck;
    await this.#assertLocal(scope);
  }

  async append(event: WebRunEvent): Promise<WebRunAck> {
    const checked = WebRunEvent.parse(event);
    return this.#inTurn(async () => this.#acknowledge(await this.#input.appendEvents([checked])));
  }

  authorityBudget(): AuthorityBudget {
    this.#assertLive();
    return this.#lease.budget();
  }

  dispose(): void {
    this.#lease.dispose();
    this.#ended.abort(new LocalWebBoundaryError('EXECUTION_ENDED'));
  }

  async #renew(): Promise<void> {
    try {
      await this.#inTurn(async () => {
        const startedAt = this.#now();
        const reply = this.#acknowledge(await this.#input.heartbeat());
        if (!reply.continueExecution || !reply.leaseExpiresAt) this.#fail('ACCESS_REVOKED');
        this.#lease.accept(reply, startedAt);
      });
    } catch (error) {
      this.#fail('ACCESS_REVOKED', error);
    }
  }

  /** The service never sees two requests of one run at once. */
  #inTurn<Result>(operation: () => Promise<Result>): Promise<Result> {
    return this.#enqueue(async () => {
      await this.#assertLocal();
      const result = await operation();
      await this.#assertLocal();
      return result;
    });
  }

  async #assertLocal(scope = this.#scope): Promise<void> {
    try {
      if (!isDeepStrictEqual(WebExecutionScope.parse(scope), this.#scope)) this.#fail('ACCESS_REVOKED');
      this.#assertLive();
      this.#lease.assertActive();
      await this.#input.assertLocalCurrent();
      this.#lease.assertActive();
      this.#assertLive();
    } catch (error) {
      this.#fail('ACCESS_REVOKED', error);
    }
  }

  #assertLive(): void {
    if (this.signal.aborted || this.#hasFailed) throw new LocalWebBoundaryError('EXECUTION_ENDED');
  }

  #acknowledge(reply: WebRunAck): WebRunAck {
    const checked = WebRunAck.parse(reply);
    if (checked.runId !== this.#input.runId || checked.deadlineAt !== this.#input.deadlineAt) {
      this.#fail('INPUT_INVALID');
    }
    return checked;
  }

  #fail(code: string, cause?: unknown): never {
    const error = new LocalWebBoundaryError(code, cause === undefined ? undefined : { cause });
    this.#end(error);
    throw error;
  }

  /** The first reason stays. */
  #end(error: LocalWebBoundaryError): void {
    this.#hasFailed = true;
    this.#lease.dispose();
    this.#ended.abort(error);
  }
}
