import type { AnswerQuestion, StopRun } from '../run/run-hooks.ts';

/** The one run, or the recovery of one, that the controller has under way. */
export class RunWork {
  readonly #controller = new AbortController();
  readonly #ended = Promise.withResolvers<void>();
  /** Whether this work cancels a run. Such work can't be cancelled itself. */
  readonly isCancellation: boolean;
  #stop: StopRun | undefined;
  #stoppable = Promise.withResolvers<void>();
  /** Whether the app is still to be explored, or is being explored. */
  isExploring = true;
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

  /** Makes known how the work can be stopped from now on. Returns a function that takes this back. */
  registerStop(stop: StopRun): () => void {
    this.#stop = stop;
    this.#stoppable.resolve();
    return () => {
      if (this.#stop !== stop) return;
      this.#stop = undefined;
      this.#stoppable = Promise.withResolvers();
    };
  }

  /** Waits until the work can be stopped, and returns how; undefined if it ends by itself before. */
  async whenStoppable(): Promise<StopRun | undefined> {
    await Promise.race([this.#stoppable.promise, this.whenEnded]);
    return this.#stop;
  }

  abort(): void {
    this.answer = undefined;
    this.#controller.abort();
  }

  end(): void {
    this.#stop = undefined;
    this.abort();
    this.#ended.resolve();
  }
}
