import type { CancelReply } from '../../../shared/contracts/discovery/discovery-cancellation.ts';
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import {
  CancelIntent,
  type DiscoveryRunRef,
} from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { isUnanswered } from '../../core/http/send-again.ts';
import { coded, ensure, parseOrFail } from '../run/ensure.ts';
import { fenceOfRun, isBehind } from '../run/run-position.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import { cancelRun, type WantedStop } from './cancel-run.ts';

/** After this the device is no longer kept from others for the answer. */
const answerLimitMs = 5000;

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
  /** A stop that the service has not answered yet. */
  open?: WantedStop;
};

/** Cancels the run of a live session at the service, once nothing that the session has sent can still move it. */
export class DiscoveryStopCoordinator {
  readonly #options: StopCoordinatorOptions;
  /** What was asked for under each key, so that a repeated stop sends the same request. */
  readonly #stops = new Map<string, WantedStop>();
  #barrier: Promise<unknown> | undefined;
  #pending: { key: string; result: Promise<void> } | undefined;
  #isAccepting = true;
  #summary: StopSummary = { requested: false, receipt: null, errorCode: null };

  constructor(options: StopCoordinatorOptions) {
    this.#options = options;
  }

  get wasRequested(): boolean {
    return this.#summary.requested;
  }

  /** Fails when the service refuses the stop. One that it doesn't answer stays open. */
  async cancel(given: CancelIntent): Promise<void> {
    const intent = parseOrFail(CancelIntent, given);
    const { idempotencyKey: key, preserveResults } = intent;
    ensure(this.#isAccepting && !this.#options.lifetimeSignal.aborted, 'VERSION_CONFLICT');
    const stop = this.#stops.get(key) ?? { intent };
    ensure(stop.intent.preserveResults === preserveResults, 'VERSION_CONFLICT');
    if (this.#pending) {
      ensure(this.#pending.key === key, 'VERSION_CONFLICT');
      return this.#pending.result;
    }

    this.#summary = { requested: true, receipt: null, errorCode: null };
    this.#barrier ??= this.#options.retireAndDrain();
    this.#stops.set(key, stop);
    const result = this.#perform(stop).finally(() => {
      this.#pending = undefined;
    });
    this.#pending = { key, result };
    return result;
  }

  /** Accepts no further stop, and returns what became of the last one. */
  async finish(): Promise<StopSummary> {
    this.#isAccepting = false;
    await this.#pending?.result.catch(() => {});
    this.#stops.clear();
    return this.#summary;
  }

  async #perform(stop: WantedStop): Promise<void> {
    const { scope, control, lifetimeSignal } = this.#options;
    const signal = joinSignals(lifetimeSignal, timeLimit(answerLimitMs));
    try {
      await raceAbort(signal, () => this.#barrier);
      const receipt = await cancelRun(control, scope, stop, signal);
      const stopped = fenceOfRun(receipt.run);
      ensure(!isBehind(stopped, this.#options.fence()), 'VERSION_CONFLICT');
      this.#options.adoptStopFence(stopped);
      this.#summary = { requested: true, receipt, errorCode: null };
    } catch (error) {
      const failure = coded(error);
      const isOpen = isUnanswered(error) && !lifetimeSignal.aborted;
      const open = isOpen ? { open: stop } : {};
      this.#summary = { requested: true, receipt: null, errorCode: failure.code, ...open };
      if (!isOpen) throw failure;
    }
  }
}
