import type { AnswerQuestion, StopRun } from '../run/run-hooks.ts';

/** The one run, or the recovery of one, that the controller has under way. */
export class LiveWork {
  readonly #controller = new AbortController();
  readonly #ended = Promise.withResolvers<void>();
  /** Whether the work is to cancel a run, which can't be cancelled itself. */
  readonly isCancellation: boolean;
  /** How the work can be stopped, once it can be. */
  stop: StopRun | undefined;
  /** Takes the answer to the question that is open. */
  answer: AnswerQuestion | undefined;

  constructor(isCancellation = false) {
    this.isCancellation = isCancellation;
  }

  get signal(): AbortSignal {
    return this.#controller.signal;
  }

  get whenEnded(): Promise<void> {
    return this.#ended.promise;
  }

  abort(): void {
    this.answer = undefined;
    this.#controller.abort();
  }

  end(): void {
    this.stop = undefined;
    this.abort();
    this.#ended.resolve();
  }
}
