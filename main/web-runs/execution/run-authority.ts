import { setTimeout as wait } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { DateTime } from '../../../shared/contracts/date-time.ts';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { WebRunEvent } from '../../../shared/contracts/web-runs/web-run-event.ts';
import { WebRunAck } from '../../../shared/contracts/web-runs/web-run-protocol.ts';
import { createOperationQueue } from '../../core/activity/operation-queue.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { AuthorityBudget } from '../browser/browser-worker-plan.ts';
import { isRefused } from '../service-client/rejected-request-error.ts';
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

/** Between two questions that the service has left unanswered. */
const pauseMs = 250;
const slowMs = 2000;
/** For so long one answer holds for all requests of the tested page, which may be hundreds at once. */
const freshMs = 1000;

/**
 * The right of a claimed run to act. It asks the service before each step, and ends for good with the first refusal,
 * with the run's time, or with the run. The reason of its signal tells which, and its `cause` the refusal. A service
 * that does not answer is asked again for as long as the run has time.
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
  /** When the last heartbeat was sent that the service has granted. */
  #grantedAt = -Infinity;
  #silences = 0;
  #isSilent = false;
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

  /** How often the service was slow or silent when it was asked. */
  get silences(): number {
    return this.#silences;
  }

  /** Sends one heartbeat, which is shared by all who ask while it is on its way. */
  async assertCurrent(purpose: AuthorityPurpose, scope: WebExecutionScope): Promise<void> {
    await this.#assertLocal(scope);
    if (purpose === 'PAGE' && this.#now() - this.#grantedAt < freshMs) return;
    this.#pendingCheck ??= this.#renew().finally(() => {
      this.#pendingCheck = undefined;
    });
    await this.#pendingCheck;
    await this.#assertLocal(scope);
  }

  /** A run whose events are refused ends, as nobody would learn its result. */
  async append(event: WebRunEvent): Promise<WebRunAck> {
    const checked = WebRunEvent.parse(event);
    try {
      return await this.#inTurn(async () => this.#acknowledge(await this.#input.appendEvents([checked])));
    } catch (error) {
      if (isRefused(error)) this.#fail(error.endsAccess ? 'ACCESS_REVOKED' : 'EVENT_DELIVERY_FAILED', error);
      throw error;
    }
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
    for (;;) {
      try {
        return await this.#inTurn(() => this.#sendHeartbeat());
      } catch (error) {
        if (this.signal.aborted || isRefused(error)) this.#fail('ACCESS_REVOKED', error);
      }
      await raceAbort(this.signal, () => wait(pauseMs)).catch((error) => this.#fail('ACCESS_REVOKED', error));
    }
  }

  async #sendHeartbeat(): Promise<void> {
    const startedAt = this.#now();
    const reply = this.#acknowledge(await this.#input.heartbeat());
    if (!reply.continueExecution || !reply.leaseExpiresAt) this.#fail('ACCESS_REVOKED');
    this.#lease.accept(reply, startedAt);
    this.#grantedAt = startedAt;
  }

  /** The service never sees two requests of one run at once. */
  #inTurn<Result>(operation: () => Promise<Result>): Promise<Result> {
    return this.#enqueue(async () => {
      await this.#assertLocal();
      const result = await this.#watchSilence(operation);
      await this.#assertLocal();
      return result;
    });
  }

  async #watchSilence<Result>(operation: () => Promise<Result>): Promise<Result> {
    const startedAt = this.#now();
    try {
      const result = await operation();
      // The end of a silence counts too, for those who came in its midst.
      if (this.#isSilent || this.#now() - startedAt > slowMs) this.#silences += 1;
      this.#isSilent = false;
      return result;
    } catch (error) {
      this.#isSilent = true;
      throw error;
    }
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
