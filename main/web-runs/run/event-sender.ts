import { setTimeout as wait } from 'node:timers/promises';
import type { WebRunEvent } from '../../../shared/contracts/web-runs/web-run-event.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { RunAuthority } from '../execution/run-authority.ts';
import type { WebRunJournal } from '../journal/web-run-journal.ts';

const pauseMs = 250;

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
    if (!this.#isSending) this.#sent = this.#sendAll();
  }

  /** Settles when nothing more is sent. What is left stays in the journal. */
  async stop(): Promise<void> {
    this.#stopped.abort();
    await this.#sent;
  }

  async #sendAll(): Promise<void> {
    this.#isSending = true;
    for (let event = this.#oldest(); event && !this.#ended.aborted; event = this.#oldest()) {
      const isTaken = await this.#try(event);
      if (!isTaken) await raceAbort(this.#ended, () => this.#rest()).catch(() => {});
    }
    this.#isSending = false;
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
