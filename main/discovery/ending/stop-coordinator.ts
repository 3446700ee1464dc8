import {
  CancelReply,
  type CancelRequest,
} from '../../../shared/contracts/discovery/discovery-cancellation.ts';
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import {
  CancelIntent,
  type DiscoveryRunRef,
  isSameRun,
} from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { coded, ensure, parseOrFail } from '../run/ensure.ts';
import { fenceOfRun, isBehind } from '../run/run-position.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';

const cancelLimitMs = 15_000;

type StopCoordinatorOptions = {
  scope: DiscoveryRunRef;
  lifetimeSignal: AbortSignal;
  /** Ends the session's work and waits until nothing that it has sent is under way. */
  retireAndDrain: () => Promise<unknown>;
  fence: () => RunFence;
  adoptStopFence: (fence: RunFence) => void;
  control: Pick<DiscoveryRunControl, 'readRun' | 'submit'>;
};

export type StopSummary = {
  /** Whether the user has asked for a stop at all. */
  requested: boolean;
  receipt: CancelReply | null;
  errorCode: DiscoveryErrorCode | null;
};

type StopRecord = { preserveResults: boolean; request?: CancelRequest };

/** Cancels the run of a live session at the service, once nothing that the session has sent can still move it. */
export class DiscoveryStopCoordinator {
  readonly #options: StopCoordinatorOptions;
  /** The request that was sent under each key, so that a repeated stop sends the same one. */
  readonly #records = new Map<string, StopRecord>();
  #barrier: Promise<unknown> | undefined;
  #pending: { key: string; result: Promise<CancelReply> } | undefined;
  #isAccepting = true;
  #summary: StopSummary = { requested: false, receipt: null, errorCode: null };

  constructor(options: StopCoordinatorOptions) {
    this.#options = options;
  }

  get wasRequested(): boolean {
    return this.#summary.requested;
  }

  async cancel(given: CancelIntent): Promise<CancelReply> {
    const intent = parseOrFail(CancelIntent, given);
    const { idempotencyKey: key, preserveResults } = intent;
    ensure(this.#isAccepting && !this.#options.lifetimeSignal.aborted, 'VERSION_CONFLICT');
    const record = this.#records.get(key) ?? { preserveResults };
    ensure(record.preserveResults === preserveResults, 'VERSION_CONFLICT');
    if (this.#pending) {
      ensure(this.#pending.key === key, 'VERSION_CONFLICT');
      return this.#pending.result;
    }

    this.#summary = { requested: true, receipt: null, errorCode: null };
    this.#barrier ??= this.#options.retireAndDrain();
    this.#records.set(key, record);
    const result = this.#perform(intent, record).finally(() => {
      this.#pending = undefined;
    });
    this.#pending = { key, result };
    return result;
  }

  /** Accepts no further stop, and returns what became of the last one. */
  async finish(): Promise<StopSummary> {
    this.#isAccepting = false;
    await this.#pending?.result.catch(() => {});
    this.#records.clear();
    return this.#summary;
  }

  async #perform(intent: CancelIntent, record: StopRecord): Promise<CancelReply> {
    const { scope, control, lifetimeSignal } = this.#options;
    const signal = joinSignals(lifetimeSignal, timeLimit(cancelLimitMs));
    try {
      await raceAbort(signal, () => this.#barrier);
      record.request ??= {
        ...intent,
        expectedRunVersion: await raceAbort(signal, () => this.#readVersion(signal)),
      };
      const { request } = record;
      const answer = await raceAbort(signal, () => control.submit(scope, request, signal));
      const receipt = parseOrFail(CancelReply, answer, 'PROTOCOL_UNSUPPORTED');
      const { run } = receipt;
      ensure(isSameRun(run, scope), 'PROTOCOL_UNSUPPORTED');
      const stopped = fenceOfRun(run);
      ensure(!isBehind(stopped, this.#options.fence()), 'VERSION_CONFLICT');
      this.#options.adoptStopFence(stopped);
      this.#summary = { requested: true, receipt, errorCode: null };
      return receipt;
    } catch (error) {
      const failure = coded(error);
      this.#summary = { requested: true, receipt: null, errorCode: failure.code };
      throw failure;
    }
  }

  async #readVersion(signal: AbortSignal): Promise<number> {
    const { scope, control } = this.#options;
    const run = await control.readRun(scope, signal);
    ensure(run.isOwner && isSameRun(run, scope), 'PROTOCOL_UNSUPPORTED');
    return run.version;
  }
}
