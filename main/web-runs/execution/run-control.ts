import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { WebRunEvent } from '../../../shared/contracts/web-runs/web-run-event.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { blocked, cancelled, endingOfExpiry, type RunEnding } from './run-ending.ts';
import type { AuthorityPurpose, WebExecutionRequest } from './web-execution.ts';

/** An event before it has its place in the run. */
export type EventContent = WebRunEvent extends infer Event
  ? Event extends WebRunEvent
    ? Omit<Event, 'schemaVersion' | 'sequence'>
    : never
  : never;

/** The reasons for which a run's authority ends by itself. Any other reason means that somebody stopped the run. */
const authorityCodes: ReadonlySet<string> = new Set([
  'RUN_TIMEOUT',
  'EXECUTION_LEASE_EXPIRED',
  'ACCESS_REVOKED',
  'EVENT_DELIVERY_FAILED',
]);

const finalEventMs = 5000;

/** Ends one run once, at any moment and for whatever reason, and lets it act and report until then. */
export class RunControl {
  readonly #request: WebExecutionRequest;
  readonly #stopped = new AbortController();
  #ending: RunEnding | undefined;
  #isFinished = false;
  #sequence = 0;

  constructor(request: WebExecutionRequest) {
    this.#request = request;
  }

  /** Fires with the first end that came from outside the script, or when the script is done. */
  get signal(): AbortSignal {
    return this.#stopped.signal;
  }

  get isFinished(): boolean {
    return this.#isFinished;
  }

  get isLive(): boolean {
    return !this.#ending && !this.#isFinished;
  }

  end(ending: RunEnding): void {
    if (!this.isLive) return;
    this.#ending = ending;
    this.#stop();
  }

  /** Settles how the run ends while its page stays, so that there is still something to show. */
  settle(ending: RunEnding): RunEnding {
    this.#ending ??= ending;
    return this.#ending;
  }

  finish(): void {
    this.#isFinished = true;
    this.#stop();
    this.#request.signal?.removeEventListener('abort', this.#endWithAuthority);
  }

  followAuthority(): void {
    const { signal } = this.#request;
    if (signal?.aborted) this.#endWithAuthority();
    signal?.addEventListener('abort', this.#endWithAuthority, { once: true });
  }

  async assertAuthority(purpose: AuthorityPurpose = 'EXECUTE'): Promise<void> {
    const { signal } = this;
    try {
      await raceAbort(signal, () => this.#request.assertCurrent(purpose, this.#request.scope));
    } catch {
      if (!signal.aborted) {
        this.end(blocked('ACCESS_REVOKED'));
        throw new LocalWebBoundaryError('ACCESS_REVOKED');
      }
    }
    if (signal.aborted) throw new LocalWebBoundaryError('EXECUTION_ENDED');
  }

  /** Reports in order and without gaps: an event that cannot be sent any more takes no number. */
  async emit(content: EventContent): Promise<void> {
    const limit = this.#isFinished ? timeLimit(finalEventMs) : this.signal;
    try {
      await raceAbort(limit, () => {
        this.#sequence += 1;
        const event = WebRunEvent.parse({ schemaVersion: 1, sequence: this.#sequence, ...content });
        return this.#request.onEvent(event);
      });
    } catch {
      throw new LocalWebBoundaryError('EVENT_DELIVERY_FAILED');
    }
  }

  #stop(): void {
    this.#stopped.abort(new LocalWebBoundaryError('EXECUTION_ENDED'));
  }

  readonly #endWithAuthority = () => {
    const reason: unknown = this.#request.signal?.reason;
    const code = reason instanceof LocalWebBoundaryError ? reason.code : undefined;
    this.end(code && authorityCodes.has(code) ? endingOfExpiry(code) : cancelled);
  };
}
