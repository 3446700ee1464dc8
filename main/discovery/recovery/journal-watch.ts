import type { DiscoveryOwnerJournal } from '../journals/owner-journal.ts';
import type { RunJournals } from '../journals/run-journals.ts';
import { ensure, isSameRecord } from '../run/ensure.ts';

/** Notices when anybody else writes about a run that is being recovered. */
export class JournalWatch {
  readonly #owner: Pick<DiscoveryOwnerJournal, 'read'>;
  readonly #journals: RunJournals;
  readonly #signal: AbortSignal;
  #known: unknown;

  constructor(owner: Pick<DiscoveryOwnerJournal, 'read'>, journals: RunJournals, signal: AbortSignal) {
    this.#owner = owner;
    this.#journals = journals;
    this.#signal = signal;
    this.refresh();
  }

  /** Called after a write of the recovery's own. */
  refresh(): void {
    this.#known = this.#read();
  }

  assertUnchanged(): void {
    this.#signal.throwIfAborted();
    ensure(isSameRecord(this.#read(), this.#known), 'VERSION_CONFLICT');
  }

  /** Fails if somebody else has written before or during the operation. */
  async during<Result>(operation: () => Promise<Result>): Promise<Result> {
    this.assertUnchanged();
    const result = await operation();
    this.assertUnchanged();
    return result;
  }

  #read(): unknown {
    const { nativeJournal, assetJournal } = this.#journals;
    return [this.#owner.read(), nativeJournal.read(), assetJournal.intentSnapshot(), assetJournal.snapshot()];
  }
}
