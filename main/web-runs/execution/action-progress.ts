import type { WebAction } from '../../../shared/contracts/web-runs/web-script.ts';

const OUTCOME_SENSITIVE_ACTIONS: ReadonlySet<WebAction['action']> = new Set([
  'click',
  'fill',
  'selectOption',
]);

/** The step that a run is at. */
export class ActionProgress {
  #step: WebAction | undefined;
  #hasStarted = false;

  get step(): WebAction | undefined {
    return this.#step;
  }

  begin(step: WebAction): void {
    this.#step = step;
    this.#hasStarted = false;
  }

  /** Called right before the site may notice the step. */
  readonly start = (): void => {
    this.#hasStarted = true;
  };

  get hasStarted(): boolean {
    return this.#hasStarted;
  }

  /** Whether a failure leaves open what the site has taken in. */
  get isOutcomeUnknown(): boolean {
    return this.#hasStarted && !!this.#step && OUTCOME_SENSITIVE_ACTIONS.has(this.#step.action);
  }
}
