import { randomBytes } from 'node:crypto';
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type {
  LeaseHeartbeatReply,
  LeaseHeartbeatRequest,
} from '../../../shared/contracts/discovery/discovery-runtime.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { isTimeLimit, joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { type Clock, pause, systemClock } from '../run/clock.ts';
import { ensure } from '../run/ensure.ts';
import { isSameFence } from '../run/run-position.ts';
import type { CommandFence, CommandStage, RunLease } from '../run/runtime-context.ts';
import { type LeaseGrant, readGrant } from './lease-grant.ts';
import { TransientLeaseError } from './post-lease-renewal.ts';

const renewalIntervalMs = 10_000;
const attemptLimitMs = 5000;
const longestDrainMs = 5000;

type RunLeaseKeeperOptions = {
  projectId: string;
  /** Where the session takes the run to stand. */
  fence: () => RunFence;
  renew: (request: LeaseHeartbeatRequest, signal: AbortSignal) => Promise<LeaseHeartbeatReply>;
  clock?: Clock;
};

/**
 * Holds the lease of a run for one session: renews it, and lets the writes that move the run pass one at a time.
 * Once the lease can't be proved current, nothing is done under it any more.
 */
export class RunLeaseKeeper implements RunLease {
  readonly #options: RunLeaseKeeperOptions;
  readonly #clock: Clock;
  readonly #token = randomBytes(32).toString('hex');
  readonly #abort = new AbortController();
  #sequence = 0;
  #grant: LeaseGrant | undefined;
  /** The renewal or the write in progress. */
  #pending: Promise<void> | null = null;
  #cancelRenewal = () => {};
  #cancelExpiry = () => {};
  #hasStarted = false;
  #isMoving = false;
  #isRetired = false;
  #wasGranted = false;
  #isUncertain = false;
  #lostCode: DiscoveryErrorCode | null = null;

  constructor(options: RunLeaseKeeperOptions) {
    this.#options = options;
    this.#clock = options.clock ?? systemClock;
  }

  get signal(): AbortSignal {
    return this.#abort.signal;
  }

  /** Why the lease was lost. */
  get failureCode(): DiscoveryErrorCode | null {
    return this.#lostCode;
  }

  get everGranted(): boolean {
    return this.#wasGranted;
  }

  /** Whether the lease ended because the run has left the agent's hands. */
  get retiredByControl(): boolean {
    return this.#isRetired;
  }

  async start(): Promise<void> {
    ensure(!this.#hasStarted, 'VERSION_CONFLICT');
    this.#hasStarted = true;
    await this.#refresh();
    this.#scheduleRenewal();
  }

  async beforeCommand(expected: CommandStage = 'EXPLORING'): Promise<void> {
    ensure(this.#hasStarted, 'LEASE_LOST');
    await this.#refresh();
    this.#assertStage(expected);
  }

  assertHeld(): void {
    if (this.#leftMs() <= 0) throw this.#loss();
  }

  assertPreparing(): void {
    this.#assertStage('PREPARING');
  }

  assertCurrent(): void {
    if (this.#leftMs() > 0 && this.#grant && isSameFence(this.#options.fence(), this.#grant.fence)) return;
    this.#lose();
    throw this.#loss();
  }

  command(): CommandFence {
    this.assertCurrent();
    const { expectedRunVersion, executionEpoch } = this.#options.fence();
    return { expectedRunVersion, executionEpoch, leaseToken: this.#token };
  }

  transition(step: () => Promise<void>): Promise<void> {
    return this.controlTransition(async () => {
      await step();
      return 'renew';
    });
  }

  async controlTransition(step: () => Promise<'renew' | 'retire'>): Promise<void> {
    ensure(this.#hasStarted && !this.signal.aborted && !this.#isMoving, 'VERSION_CONFLICT');
    this.#isMoving = true;
    this.#cancelRenewal();
    const earlier = this.#pending;
    try {
      await this.#occupy(async () => {
        await earlier?.catch(() => {});
        this.assertCurrent();
        const next = await this.#renewDuring(step);
        this.signal.throwIfAborted();
        if (next === 'renew') return this.#renew();
        this.#isRetired = true;
        this.stop();
      });
    } catch (error) {
      this.#lose(error instanceof DiscoveryContractError ? error.code : undefined);
      throw error;
    } finally {
      this.#isMoving = false;
      this.#scheduleRenewal();
    }
  }

  /** Ends the lease, and waits for what was sent under it. Returns whether all of that ended in time. */
  async retireAndDrain(): Promise<boolean> {
    const pending = this.#pending;
    this.stop();
    if (!pending) return true;
    const late = Promise.withResolvers<false>();
    const cancel = this.#clock.after(longestDrainMs, () => late.resolve(false));
    const settled = pending.then(
      () => true,
      () => true,
    );
    return Promise.race([settled, late.promise]).finally(cancel);
  }

  stop(): void {
    this.#cancelRenewal();
    this.#cancelExpiry();
    this.#grant = undefined;
    this.#abort.abort(this.#loss());
  }

  #lose(code?: DiscoveryErrorCode): void {
    if (this.signal.aborted) return;
    this.#lostCode = code ?? (this.#isUncertain ? 'LEASE_RENEWAL_FAILED' : 'LEASE_LOST');
    this.stop();
  }

  #leftMs(): number {
    return this.#grant && !this.signal.aborted ? this.#grant.endsAt - this.#clock.now() : 0;
  }

  #loss(): DiscoveryContractError {
    return new DiscoveryContractError(this.#lostCode ?? 'LEASE_LOST');
  }

  #assertStage(expected: CommandStage): void {
    this.assertCurrent();
    const { runStatus = expected, activeUntil = 0 } = this.#grant ?? {};
    ensure(runStatus === expected, 'VERSION_CONFLICT');
    // Only exploring uses up the run's time. A run without any left can still be ended as it should.
    ensure(expected !== 'EXPLORING' || this.#clock.now() < activeUntil, 'QUOTA_EXCEEDED');
  }

  #scheduleRenewal(): void {
    if (this.signal.aborted || this.#isMoving) return;
    this.#cancelRenewal();
    this.#cancelRenewal = this.#clock.after(renewalIntervalMs, () => {
      void this.#refresh().then(
        () => this.#scheduleRenewal(),
        () => {},
      );
    });
  }

  #watchExpiry(): void {
    this.#cancelExpiry();
    if (this.signal.aborted) return;
    this.#cancelExpiry = this.#clock.after(Math.max(0, this.#leftMs()), () => {
      if (this.#leftMs() <= 0) this.#lose();
      else this.#watchExpiry();
    });
  }

  /** Waits for the renewal or the write that is under way, or else renews the lease. */
  #refresh(): Promise<void> {
    if (this.signal.aborted) return Promise.reject(new DiscoveryContractError('LEASE_LOST'));
    return this.#pending ?? this.#occupy(() => this.#renew());
  }

  async #occupy(operation: () => Promise<void>): Promise<void> {
    const pending = operation();
    this.#pending = pending;
    try {
      await pending;
    } finally {
      if (this.#pending === pending) this.#pending = null;
    }
  }

  /** All attempts of one renewal carry the same number, so that the service counts them as one. */
  async #renew(): Promise<void> {
    this.#sequence += 1;
    const { expectedRunVersion, executionEpoch } = this.#options.fence();
    const fence = { expectedRunVersion, executionEpoch };
    for (let retries = 0; ; retries += 1) {
      try {
        return await this.#attempt(fence);
      } catch (error) {
        if (this.signal.aborted) throw this.#loss();
        if (!(error instanceof TransientLeaseError)) {
          this.#lose(error instanceof DiscoveryContractError ? error.code : 'INTERNAL_ERROR');
          throw error;
        }
        const leftMs = this.#leftMs();
        if (leftMs <= 0) {
          this.#lose();
          throw this.#loss();
        }
        await pause(this.#clock, Math.min(1000 * 2 ** Math.min(retries, 2), leftMs), this.signal);
      }
    }
  }

  /**
   * Renews the lease during a write, as the AI may think for longer than it lasts. A renewal that fails then says
   * nothing: the write may just have moved the run.
   */
  async #renewDuring<Result>(write: () => Promise<Result>): Promise<Result> {
    let renewal = Promise.resolve();
    let cancelNext = () => {};
    const scheduleNext = () => {
      cancelNext = this.#clock.after(renewalIntervalMs, () => {
        this.#sequence += 1;
        renewal = this.#attempt({ ...this.#options.fence() }).then(scheduleNext, scheduleNext);
      });
    };
    scheduleNext();
    try {
      return await write();
    } finally {
      await renewal;
      cancelNext();
    }
  }

  async #attempt(fence: RunFence): Promise<void> {
    const lastDeadline = this.#grant?.endsAt ?? Number.POSITIVE_INFINITY;
    const startedAt = this.#clock.now();
    if (startedAt >= lastDeadline) {
      this.#lose();
      throw this.#loss();
    }
    const request = {
      projectId: this.#options.projectId,
      ...fence,
      agentSequence: this.#sequence,
      leaseToken: this.#token,
    };
    const reply = await this.#ask(request);
    // The service may have given the lease to another before it answered.
    ensure(this.#clock.now() < lastDeadline, 'LEASE_LOST');
    ensure(isSameFence(this.#options.fence(), fence), 'VERSION_CONFLICT');

    this.#isUncertain = false;
    this.#grant = readGrant(reply, fence, startedAt);
    this.assertCurrent();
    this.#wasGranted = true;
    this.#watchExpiry();
  }

  async #ask(request: LeaseHeartbeatRequest): Promise<LeaseHeartbeatReply> {
    const signal = joinSignals(this.signal, timeLimit(attemptLimitMs));
    try {
      return await raceAbort(signal, () => this.#options.renew(request, signal));
    } catch (error) {
      if (this.signal.aborted) throw this.#loss();
      const failure = isTimeLimit(error) ? new TransientLeaseError('TIMEOUT', { cause: error }) : error;
      this.#isUncertain ||= failure instanceof TransientLeaseError;
      throw failure;
    }
  }
}
