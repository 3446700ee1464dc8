import { randomUUID } from 'node:crypto';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DecisionReceipt } from '../../../shared/contracts/discovery/exploring/discovery-decision.ts';
import type { ObservationReceipt } from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import { ensure } from '../run/ensure.ts';
import { requestDecision } from './agent-calls.ts';
import { DecidedActions, type DecidedActionsOptions } from './decided-actions.ts';
import { ScreenObserver, type ScreenObserverOptions } from './screen-observer.ts';
import { SegmentRun, type SegmentRunOptions } from './segment-run.ts';

const mostTimeouts = 2;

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
  #timeouts = 0;

  constructor(options: SegmentOptions) {
    this.#options = options;
    this.#run = new SegmentRun(options);
    this.#observer = new ScreenObserver(this.#run, options);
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
        observation = await this.#observer.observeLater();
      }
    }
  }

  /** Nothing when the AI took too long: then it is asked again about a new observation. */
  async #decide({ observationRef }: ObservationReceipt): Promise<DecisionReceipt | undefined> {
    const { caller, context, device, selection, signal, preview } = this.#options;
    const { probeId } = this.#observer;
    await this.#run.assertCurrent();
    preview?.stage('ANALYZING');
    const result: { receipt?: DecisionReceipt } = {};
    await context.transition(async () => {
      const command = this.#run.command();
      const { expectedRunVersion, executionEpoch } = command;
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
        ensure(status === 'SUCCEEDED' && acceptedRunVersion !== null, safeErrorCode ?? 'ACTION_UNKNOWN');
        ensure(currentRunVersion === acceptedRunVersion, 'VERSION_CONFLICT');
        result.receipt = receipt;
        return { expectedRunVersion: acceptedRunVersion, executionEpoch };
      } catch (error) {
        const isLate = error instanceof DiscoveryContractError && error.code === 'AI_TIMEOUT';
        if (!isLate || this.#timeouts === mostTimeouts || signal.aborted) throw error;
        // The run has not moved, so the lease goes on where it was.
        return { expectedRunVersion, executionEpoch };
      }
    });
    const { receipt } = result;
    // An action needs some of the observation's time itself.
    const isInTime = receipt?.decision?.kind !== 'ACTION' || device.hasActionPreparationTime();
    if (receipt && isInTime) {
      this.#timeouts = 0;
      return receipt;
    }
    ensure(this.#timeouts < mostTimeouts, 'AI_TIMEOUT');
    this.#timeouts += 1;
    return undefined;
  }
}

function requireDecision({ decision }: DecisionReceipt) {
  ensure(decision !== null, 'ACTION_UNKNOWN');
  return decision;
}
