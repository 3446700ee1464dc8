import type { ExecutionResult } from '../../../../shared/contracts/mobile-runs/execution-result.ts';
import type {
  MobileScenario,
  ScenarioStep,
} from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import type { RunVerdict } from './judge-run.ts';
import type { StepOutcome } from './step-actions.ts';
import type { TypedValues } from './typed-values.ts';

/** Receives each step's event; the next step waits for it. */
export type DeliverEvent = (event: StepEvent) => Promise<unknown>;

type RunEnd = RunVerdict &
  Pick<ExecutionResult, 'errorMessage' | 'sessionStartFailureCode'> & { sessionCleanupConfirmed: boolean };

/** What a run tells of itself: event by event, and its result in the end. Nothing that was typed gets into it. */
export class RunReport {
  readonly events: StepEvent[] = [];
  readonly #scenario: MobileScenario;
  readonly #typed: TypedValues;
  readonly #deliver: DeliverEvent | undefined;
  readonly #startedAt = Date.now();
  readonly #begin = performance.now();

  constructor(scenario: MobileScenario, typed: TypedValues, deliver: DeliverEvent | undefined) {
    this.#scenario = scenario;
    this.#typed = typed;
    this.#deliver = deliver;
  }

  /** Adds what came of a step. */
  async add(step: ScenarioStep, outcome: StepOutcome & Pick<StepEvent, 'durationMs'>): Promise<void> {
    await this.#keep(this.#typed.maskEvent(this.#describe(step, outcome)));
  }

  /** Adds a step that was not begun. The reason is a text of our own: masking could only spoil it. */
  async addUnbegun(step: ScenarioStep, reason: Pick<StepEvent, 'errorCode' | 'errorMessage'>): Promise<void> {
    await this.#keep(this.#describe(step, { verdict: 'BLOCKED', ...reason, durationMs: 0 }));
  }

  finish(end: RunEnd): ExecutionResult {
    const { runId, attemptId, steps } = this.#scenario;
    // The computer's clock may be set back meanwhile.
    const totalDurationMs = Math.round(performance.now() - this.#begin);
    return {
      runId,
      attemptId,
      totalSteps: steps.length,
      passedSteps: this.#count('PASSED'),
      failedSteps: this.#count('FAILED'),
      blockedSteps: this.#count('BLOCKED') + this.#count('ERROR'),
      events: this.events,
      startedAt: this.#startedAt,
      completedAt: this.#startedAt + totalDurationMs,
      totalDurationMs,
      ...end,
    };
  }

  /** For a run that never had a session: none of its steps could be carried out. */
  finishUnstarted(end: RunEnd): ExecutionResult {
    return { ...this.finish(end), blockedSteps: this.#scenario.steps.length };
  }

  #describe({ id, action }: ScenarioStep, outcome: StepOutcome & Pick<StepEvent, 'durationMs'>): StepEvent {
    const { attemptId } = this.#scenario;
    return {
      eventId: `evt_${attemptId}_${id}`,
      attemptId,
      stepId: id,
      sequence: this.events.length,
      action,
      ...outcome,
      timestamp: Date.now(),
    };
  }

  async #keep(event: StepEvent): Promise<void> {
    this.events.push(event);
    await this.#deliver?.(event);
  }

  #count(verdict: StepEvent['verdict']): number {
    return this.events.filter((event) => event.verdict === verdict).length;
  }
}
