import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryRunRef } from '../../../shared/contracts/discovery/discovery-requests.ts';
import { CheckpointReceipt } from '../../../shared/contracts/discovery/exploring/discovery-checkpoint.ts';
import { InteractionResolution } from '../../../shared/contracts/discovery/interaction-exchange.ts';
import { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { codeOf } from '../../core/diagnostics/request-log.ts';
import { runLogged } from '../../core/diagnostics/run-logged.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';
import { DiscoveryStopCoordinator } from '../ending/stop-coordinator.ts';
import { ensure, parseOrFail } from '../run/ensure.ts';
import type { LoopCompletion } from '../run/loop-completion.ts';
import { fenceAfter, isSameFence } from '../run/run-position.ts';
import type { RuntimeContext } from '../run/runtime-context.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import type { RunCaller } from '../service/post-to-run.ts';
import type { LocalEnd } from './close-session.ts';
import type { NativeSession } from './native-session.ts';
import { postLeaseRenewal } from './post-lease-renewal.ts';
import { RunLeaseKeeper } from './run-lease-keeper.ts';

type LeasedSessionOptions = {
  scope: DiscoveryRunRef;
  /** Where the run was reserved. */
  fence: RunFence;
  credential: ExecutionCredential;
  caller: RunCaller;
  control: Pick<DiscoveryRunControl, 'readRun' | 'submit'>;
  driver: WebDriverClient;
  native: NativeSession;
  /** Fires when the run is given up. */
  runSignal: AbortSignal;
};

/** A session on the device under the lease of its run. It alone knows where the run stands. */
export class LeasedSession {
  readonly lease: RunLeaseKeeper;
  readonly stop: DiscoveryStopCoordinator;
  readonly #options: LeasedSessionOptions;
  readonly #signal: AbortSignal;
  readonly #lifetimeSignal: AbortSignal;
  #fence: RunFence;

  constructor(options: LeasedSessionOptions) {
    const { scope, caller, control, runSignal } = options;
    this.#options = options;
    this.#fence = options.fence;
    const lease = new RunLeaseKeeper({
      ...scope,
      fence: () => this.#fence,
      renew: (request, signal) => postLeaseRenewal(caller, request, signal),
    });
    const stopSwitch = new AbortController();
    lease.signal.addEventListener('abort', () => {
      if (!lease.retiredByControl) stopSwitch.abort(lease.signal.reason);
    });
    this.lease = lease;
    this.#signal = joinSignals(runSignal, lease.signal);
    this.#lifetimeSignal = joinSignals(runSignal, stopSwitch.signal);
    this.stop = new DiscoveryStopCoordinator({
      scope,
      control,
      lifetimeSignal: runSignal,
      fence: () => this.#fence,
      adoptStopFence: (fence) => this.#adopt(fence),
      async retireAndDrain() {
        stopSwitch.abort(new DiscoveryContractError('LEASE_LOST'));
        await lease.retireAndDrain();
      },
    });
  }

  get fence(): RunFence {
    return { ...this.#fence };
  }

  /** Runs until the service goes on with what was found, or until something ends it before. */
  async run(explore: (context: RuntimeContext) => Promise<LoopCompletion>): Promise<LocalEnd> {
    const { native, runSignal } = this.#options;
    try {
      this.#signal.throwIfAborted();
      await this.lease.start();
      await this.#enterDevice(() => native.start(this.#signal));
      const context = this.#createContext();
      const completion = await runLogged('EXPLORE', () =>
        raceAbort(this.#lifetimeSignal, () => explore(context)),
      );
      this.#assertFinalizing(completion);
      runSignal.throwIfAborted();
      return { outcome: 'COMPLETED', errorCode: null };
    } catch (error) {
      return runSignal.aborted
        ? { outcome: 'CANCELLED', errorCode: null }
        : { outcome: 'FAILED', errorCode: this.lease.failureCode ?? codeOf(error) };
    } finally {
      this.lease.stop();
    }
  }

  #createContext(): RuntimeContext {
    const { scope, credential, driver, native } = this.#options;
    const { lease } = this;
    const signal = this.#signal;
    return {
      ...scope,
      signal,
      lifetimeSignal: this.#lifetimeSignal,
      lease,
      credential,
      driver,
      fence: () => this.fence,
      adoptFence: (fence) => {
        signal.throwIfAborted();
        this.#adopt(fence);
      },
      command: () => lease.command(),
      async beforeCommand(expected) {
        signal.throwIfAborted();
        await lease.beforeCommand(expected);
        signal.throwIfAborted();
      },
      transition: (step) => lease.transition(async () => this.#adopt(await step())),
      async suspendNative() {
        signal.throwIfAborted();
        lease.assertCurrent();
        await native.suspend();
      },
      resumeNative: () => this.#enterDevice(() => native.resume(signal)),
      restartApp: () => this.#enterDevice(() => native.restart(signal)),
    };
  }

  #adopt(fence: RunFence): void {
    this.#fence = parseOrFail(RunFence, fence);
  }

  /** Touches the device only while the run stands before its next segment. */
  #enterDevice(begin: () => Promise<void>): Promise<void> {
    this.lease.assertPreparing();
    this.#signal.throwIfAborted();
    return begin();
  }

  #assertFinalizing({ source, receipt: given }: LoopCompletion): void {
    const schema = source === 'CHECKPOINT' ? CheckpointReceipt : InteractionResolution;
    const receipt = parseOrFail(schema, given, 'PROTOCOL_UNSUPPORTED');
    const isAtFence = receipt.status === 'FINALIZING' && isSameFence(fenceAfter(receipt), this.#fence);
    ensure(isAtFence, 'VERSION_CONFLICT');
  }
}
