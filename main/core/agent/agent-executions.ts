import { AgentFailure } from './agent-failure.ts';

/** With `shutdown`, whatever is stopped refuses all later work. */
export type StopOptions = { shutdown?: boolean };

export type ExecutionStop = { hadExecution: boolean; stopped: boolean };

type Execution = { controller: AbortController; result: Promise<unknown> };

const longestStopMs = 15_000;

const busy = 'AGENT_EXECUTION_BUSY';

/** Whether something was refused only because another execution uses the agent. */
export const isAgentBusy = (error: unknown): boolean => error instanceof Error && error.message === busy;

/** The one execution that may use the agent at a time, and the right to stop it. */
export class AgentExecutions {
  readonly #stopTimeoutMs: number;
  #epoch = 0;
  #isShutDown = false;
  #running: Execution | null = null;

  constructor(stopTimeoutMs = longestStopMs) {
    if (!Number.isInteger(stopTimeoutMs) || stopTimeoutMs < 1 || stopTimeoutMs > longestStopMs) {
      throw new Error('INVALID_EXECUTION_STOP_TIMEOUT');
    }
    this.#stopTimeoutMs = stopTimeoutMs;
  }

  /** Raised by every cancellation. */
  get epoch(): number {
    return this.#epoch;
  }

  get isRunning(): boolean {
    return this.#running !== null;
  }

  assertFree(): void {
    if (this.#isShutDown) throw new Error('AGENT_EXECUTION_SHUTDOWN');
    if (this.isRunning) throw new Error(busy);
  }

  /**
   * Begins the task a moment later, so that admitting it never waits for it. A task that was asked for before a
   * cancellation never begins.
   */
  start<Result>(epoch: number, task: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
    if (epoch !== this.#epoch) throw new AgentFailure('ACCOUNT_CHANGED');
    const controller = new AbortController();
    const run = async () => {
      await null;
      try {
        controller.signal.throwIfAborted();
        return await task(controller.signal);
      } finally {
        this.#running = null;
      }
    };
    const result = run();
    this.#running = { controller, result };
    return result;
  }

  cancel(): void {
    this.#epoch += 1;
    this.#running?.controller.abort();
  }

  /** Cancels, and refuses every execution until the application is started anew. */
  shutDown(): void {
    this.#isShutDown = true;
    this.cancel();
  }

  /** Whether the cancelled execution has ended within the time that a stop may take. */
  async waitUntilEnded(): Promise<boolean> {
    if (!this.#running) return true;
    const timeout = Promise.withResolvers<false>();
    const timer = setTimeout(() => timeout.resolve(false), this.#stopTimeoutMs);
    const ended = this.#running.result.then(
      () => true,
      () => true,
    );
    return Promise.race([ended, timeout.promise]).finally(() => clearTimeout(timer));
  }
}
