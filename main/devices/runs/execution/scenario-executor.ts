import type { AndroidAppBuild } from '../../../../shared/contracts/devices/android-app-build.ts';
import type { ExecutionResult } from '../../../../shared/contracts/mobile-runs/execution-result.ts';
import type { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import type { WebDriverClient } from '../../webdriver/webdriver-client.ts';

export type ExecutionOptions = {
  /** Stops the run. */
  signal?: AbortSignal;
  /** Bounds the reading of secrets, and then the start of the session. */
  sessionStartTimeoutMs?: number;
  cleanupTimeoutMs?: number;
  /** Answers nothing when no such secret is kept. */
  resolveSecret?: (name: string, signal: AbortSignal) => Promise<string | undefined>;
  readAndroidBuild?: (appId: string, signal: AbortSignal) => Promise<AndroidAppBuild>;
  /** Called while the session is still there, as for a last picture; its failure is ignored. */
  beforeSessionCleanup?: (signal: AbortSignal) => Promise<unknown>;
  /**
   * Called when ending the session has left doubt; succeeds once no session is left on the device. The run's result
   * waits for it up to 30 s. `isStartUnanswered`: a session may still be on its way, so seeing none proves nothing.
   */
  proveSessionGone?: (doubt: { isStartUnanswered: boolean }, signal: AbortSignal) => Promise<unknown>;
  /** Receives each step's event; the next step waits for it. */
  onEvent?: (event: StepEvent) => Promise<unknown>;
};

/** Carries out one scenario on one device, step by step. */
export class ScenarioExecutor {
  readonly #driver: WebDriverClient;

  constructor(driver: WebDriverClient) {
    this.#driver = driver;
  }

  /** Fails only when the scenario is malformed or an event cannot be delivered; anything else is a result. */
  async execute(_scenario: unknown, _options: ExecutionOptions = {}): Promise<ExecutionResult> {
    throw new Error(`EXECUTION_UNAVAILABLE ${this.#driver.getDeviceBinding().deviceId}`);
  }
}
