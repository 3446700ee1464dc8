import { randomUUID } from 'node:crypto';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DecisionReceipt } from '../../../shared/contracts/discovery/exploring/discovery-decision.ts';
import type { ObservationReceipt } from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import { recordLocalError } from '../../core/diagnostics/run-logged.ts';
import { pause, systemClock } from '../run/clock.ts';
import { ensure } from '../run/ensure.ts';
import { limitedMs } from '../run/outlast-limit.ts';
import { isLimitRefusal, isPassingRefusal, isUnproven } from '../run/passing-refusal.ts';
import { requestDecision } from './agent-calls.ts';
import { DecidedActions, type DecidedActionsOptions } from './decided-actions.ts';
import { ScreenObserver, type ScreenObserverOptions } from './screen-observer.ts';
import { SegmentRun, type SegmentRunOptions } from './segment-run.ts';

/** How long the AI is left alone when it has refused once, twice and three times in a row. */
const pausesMs = [2000, 8000, limitedMs];

export type SegmentResult = {
  kind: 'ASK_USER' | 'COMPLETE';
  receipt: DecisionReceipt;
};

type SegmentOptions = SegmentRunOptions & ScreenObserverOptions & DecidedActionsOptions;

/**
 * Explores from one question to the next: observes the screen, lets the AI decide and does what it says. The service
 * agrees to each step, so nothing is done on the device that it does not know of.
 */
export class ExplorationSegment {
  readonly #options: SegmentOptions;
  readonly #run: SegmentRun;
  readonly #observer: ScreenObserver;
  readonly #actions: DecidedActions;
  /** How often in a row the AI has refused, or decided too late. */
  #refusals = 0;

  constructor(options: SegmentOptions) {
    this.#options = options;
    this.#run = new SegmentRun(options);
    const getFreshProbeId = (signal: AbortSignal) => options.getFreshProbeId(signal).catch(endIfRefused);
    this.#observer = new ScreenObserver(this.#run, { ...options, getFreshProbeId });
    this.#actions = new DecidedActions(this.#run, this.#observer, options);
  }

  async explore(): Promise<SegmentResult> {
    const { selection, journal } = this.#options;
    journal.assertRunnable(selection.executionEpoch);
    let observation = await this.#observer.observe();
    for (;;) {
      const receipt = await this.#decide(observation);
      if (receipt) {
        const { kind, screen } = requireDecision(receipt);
        if (kind !== 'ACTION') return { kind, receipt };
        observation = await this.#actions.perform(receipt, screen.stateHint);
      } else {
        await this.#pause();
        observation = await this.#observer.observe();
      }
    }
  }

  async #pause(): Promise<void> {
    await pause(systemClock, pausesMs[this.#refusals - 1] ?? 0, this.#options.signal);
  }

  /** Nothing when the AI refused for now or took too long: then it is asked again about a new observation. */
  async #decide({ observationRef }: ObservationReceipt): Promise<DecisionReceipt | undefined> {
    const { caller, context, device, selection, signal, preview } = this.#options;
    const { probeId } = this.#observer;
    await this.#run.assertCurrent();
    preview?.stage('ANALYZING');
    const result: { receipt?: DecisionReceipt; refusal?: unknown } = {};
    await context.transition(async () => {
      const command = this.#run.command();
      const { executionEpoch } = command;
      let { expectedRunVersion } = command;
      const request = {
        requestRef: randomUUID(),
        observationRef,
        ...command,
        probeId,
        locale: selection.locale,
      };
      try {
        const receipt = await requestDecision(caller, request, signal);
        const { status, acceptedRunVersion, currentRunVersion, safeErrorCode } = receipt;
        expectedRunVersion = currentRunVersion;
        ensure(status === 'SUCCEEDED' && acceptedRunVersion !== null, safeErrorCode ?? 'ACTION_UNKNOWN');
        ensure(currentRunVersion === acceptedRunVersion, 'VERSION_CONFLICT');
        result.receipt = receipt;
      } catch (error) {
        // The next observation comes with a new proof, if this one has run out on the way.
        const mayPass = isPassingRefusal(error) || isUnproven(error);
        if (!mayPass || signal.aborted) throw error;
        // The lease goes on, for the next try or for the end of the exploring.
        result.refusal = error;
      }
      return { expectedRunVersion, executionEpoch };
    });
    const { receipt, refusal } = result;
    // An action needs some of the observation's time itself.
    const isInTime = receipt?.decision?.kind !== 'ACTION' || device.hasActionPreparationTime();
    if (receipt && isInTime) {
      this.#refusals = 0;
      return receipt;
    }
    this.#refusals += 1;
    // Only a limit is known to pass with the last pause.
    const mostPauses = pausesMs.length - (isLimitRefusal(refusal) ? 0 : 1);
    if (this.#refusals > mostPauses) endIfRefused(refusal ?? new DiscoveryContractError('AI_TIMEOUT'));
    return undefined;
  }
}

/** Without the AI there is nothing more to explore. As at every other limit, what was seen until then becomes results. */
function endIfRefused(error: unknown): never {
  if (!isPassingRefusal(error)) throw error;
  recordLocalError('AI_REFUSED', error);
  throw new DiscoveryContractError('QUOTA_EXCEEDED', [], { cause: error });
}

function requireDecision({ decision }: DecisionReceipt) {
  ensure(decision !== null, 'ACTION_UNKNOWN');
  return decision;
}
