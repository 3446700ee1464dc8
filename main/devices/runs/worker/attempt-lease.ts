import { z } from 'zod';
import type { LocalAttempt } from '../outbox/attempts.ts';
import type { AgentClient } from './agent-client.ts';

const renewalMs = 10_000;
/** How soon a request that got no answer is sent again. */
const retryMs = 2000;
/** Later than this the server may have given the attempt up. */
const longestSilenceMs = 40_000;

const LeaseReply = z.object({ renewed: z.boolean(), cancelRequested: z.boolean() });

/** The server's permission to carry out an attempt, for as long as it hears of it. */
export class AttemptLease {
  readonly #client: AgentClient;
  readonly #attempt: LocalAttempt;
  /** Stops the attempt. */
  readonly #stop: () => void;
  #isOverdue = false;
  readonly #ended = new AbortController();
  #silence: NodeJS.Timeout | undefined;
  #next: NodeJS.Timeout | undefined;

  constructor(client: AgentClient, attempt: LocalAttempt, stop: () => void) {
    this.#client = client;
    this.#attempt = attempt;
    this.#stop = stop;
  }

  /** Whether the attempt was stopped because the server could not be reached. */
  get isOverdue(): boolean {
    return this.#isOverdue;
  }

  /**
   * Completes once the server has granted the attempt, and then keeps it. Nothing may happen on the device before: the
   * server gives out again what it has never heard of.
   */
  async take(signal: AbortSignal): Promise<void> {
    while (!signal.aborted && !(await this.renew(signal))) await this.#pause(retryMs);
    if (!signal.aborted) void this.#keep();
  }

  /** Whether the server still grants the attempt. If it refuses or wants a stop, the attempt ends. */
  async renew(signal?: AbortSignal): Promise<boolean> {
    const askedAt = performance.now();
    const { attemptId, fencingToken } = this.#attempt;
    const path = `attempts/${encodeURIComponent(attemptId)}/heartbeat`;
    const reply = await this.#client.post(path, { fencingToken }, signal);
    const lease = reply.outcome === 'answered' ? LeaseReply.safeParse(reply.data).data : undefined;
    if (this.#ended.signal.aborted || (!lease && reply.outcome !== 'refused')) return false;
    if (!lease?.renewed || lease.cancelRequested) {
      this.#stop();
      return false;
    }
    clearTimeout(this.#silence);
    this.#silence = setTimeout(
      () => {
        this.#isOverdue = true;
        this.#stop();
      },
      askedAt + longestSilenceMs - performance.now(),
    );
    return true;
  }

  end(): void {
    this.#ended.abort();
    clearTimeout(this.#silence);
    clearTimeout(this.#next);
  }

  async #keep(): Promise<void> {
    const { signal } = this.#ended;
    let isGranted = true;
    while (!signal.aborted) {
      await this.#pause(isGranted ? renewalMs : retryMs);
      isGranted = await this.renew(signal);
    }
  }

  async #pause(ms: number): Promise<void> {
    await new Promise((resolve) => {
      this.#next = setTimeout(resolve, ms);
    });
  }
}
