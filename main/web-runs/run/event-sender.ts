import { setTimeout as wait } from 'node:timers/promises';
import type { WebRunEvent } from '../../../shared/contracts/web-runs/web-run-event.ts';
import type { WebRunAck } from '../../../shared/contracts/web-runs/web-run-protocol.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { RunAuthority } from '../execution/run-authority.ts';
import type { WebRunJournal } from '../journal/web-run-journal.ts';
import { isRefused } from '../service-client/rejected-request-error.ts';
import { MOST_EVENTS_AT_ONCE } from './replay-outboxes.ts';

const pauseMs = 250;
/** Between the last tries, after which the run is closed. */
const lastPausesMs = [500, 1000, 2000];

type EventSenderOptions = {
  journal: WebRunJournal;
  key: string;
  authority: Pick<RunAuthority, 'append' | 'signal'>;
  /** Settles once the service speaks to the run again. */
  awaitService: () => Promise<void>;
};

/**
 * Brings a run's events to the service while the run goes on. They go one by one, the oldest until it is taken, as the
 * service refuses whatever comes after a gap.
 */
export class EventSender {
  readonly #options: EventSenderOptions;
  readonly #stopped = new AbortController();
  readonly #ended: AbortSignal;
  #isSending = false;
  #sent: Promise<void> = Promise.resolve();

  constructor(options: EventSenderOptions) {
    this.#options = options;
    this.#ended = joinSignals(options.authority.signal, this.#stopped.signal);
  }

  /** Only fails if the journal cannot keep the event. */
  send(event: WebRunEvent): void {
    this.#options.journal.enqueue(this.#options.key, event);
    // If the journal cannot be read, whatever is in it is sent later.
    if (!this.#isSending) this.#sent = this.#sendAll().catch(() => {});
  }

  /**
   * Sends what the end of the run has left, with some patience: the report that follows closes the run at the service.
   * What cannot be sent stays in the journal. `hurry` fires when nobody has time for further tries.
   */
  async finish(send: (events: WebRunEvent[]) => Promise<WebRunAck>, hurry: AbortSignal): Promise<void> {
    this.#stopped.abort();
    await this.#sent;
    const { journal, key } = this.#options;
    const left = journal.current()?.pendingEvents ?? [];
    try {
      for (let at = 0; at < left.length; at += MOST_EVENTS_AT_ONCE) {
        const events = left.slice(at, at + MOST_EVENTS_AT_ONCE);
        const reply = await insist(() => send(events), hurry);
        journal.acknowledge(key, reply.acknowledgedClientSequence);
      }
    } catch {
      // They are sent with those of other closed runs.
    }
  }

  async #sendAll(): Promise<void> {
    this.#isSending = true;
    try {
      for (let event = this.#oldest(); event && !this.#ended.aborted; event = this.#oldest()) {
        const isTaken = await this.#try(event);
        if (!isTaken) await raceAbort(this.#ended, () => this.#rest()).catch(() => {});
      }
    } finally {
      this.#isSending = false;
    }
  }

  async #try(event: WebRunEvent): Promise<boolean> {
    const { journal, key, authority } = this.#options;
    try {
      const { acknowledgedClientSequence } = await authority.append(event);
      journal.acknowledge(key, acknowledgedClientSequence);
      return acknowledgedClientSequence >= event.sequence;
    } catch {
      // The event stays the oldest. A refusal has ended the authority.
      return false;
    }
  }

  async #rest(): Promise<void> {
    await wait(pauseMs);
    await this.#options.awaitService();
  }

  #oldest(): WebRunEvent | undefined {
    return this.#options.journal.current()?.pendingEvents[0];
  }
}

async function insist<Reply>(send: () => Promise<Reply>, hurry: AbortSignal): Promise<Reply> {
  for (const ms of lastPausesMs) {
    try {
      return await send();
    } catch (error) {
      if (isRefused(error)) throw error;
      await raceAbort(hurry, () => wait(ms));
    }
  }
  return send();
}
