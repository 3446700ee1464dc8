/*
 * Completes a left run without taking it up as work. It first looks up a missing run id, then asks
 * whether the cleanup is verified, and passes a positive answer to `CurrentRun.finish`. The owner
 * is checked again after each answer, before anything is recorded.
 */
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { isSameAccount, type LocalIdentity } from '../../core/session/local-identity.ts';
import type { DiscoveryOwnerJournal } from '../journals/owner-journal.ts';
import { type DiscoveryOwnerRecord, isOpenRun } from '../journals/owner-record.ts';
import { ensure } from '../run/ensure.ts';
import type { CurrentRun } from './current-run.ts';
import type { DiscoveryRecovery } from './discovery-recovery.ts';

/**
 * One limit for the whole pass, identity checks included, not for each request.
 */
const limitMs = 15_000;

export type ReconciliationOptions = {
  journal: DiscoveryOwnerJournal;
  recovery: Pick<DiscoveryRecovery, 'lookupRun' | 'verifyCleanup'>;
  readIdentity: (projectId: string, signal: AbortSignal) => Promise<LocalIdentity>;
};

/** Finds out from the service whether the run that was left behind has ended meanwhile, once at a time. */
export class Reconciliation {
  readonly #options: ReconciliationOptions;
  readonly #run: CurrentRun;
  #current: { controller: AbortController; result: Promise<void> } | undefined;

  constructor(run: CurrentRun, options: ReconciliationOptions) {
    this.#run = run;
    this.#options = options;
  }

  get isUnderWay(): boolean {
    return this.#current !== undefined;
  }

  /** Callers share a reconciliation that is under way. */
  reconcile(): Promise<void> {
    if (this.#current) return this.#current.result;
    const controller = new AbortController();
    const signal = joinSignals(controller.signal, timeLimit(limitMs));
    // The `finally` callback runs asynchronously, so `#current` is set below before it can be
    // cleared.
    const result = this.#reconcile(signal).finally(() => {
      this.#current = undefined;
    });
    this.#current = { controller, result };
    return result;
  }

  abort(): void {
    this.#current?.controller.abort();
  }

  /** Stops, so that a recovery can work on the run. */
  async giveWay(): Promise<void> {
    this.abort();
    // Waiting keeps the aborted pass from overlapping with the recovery. Its failure is left to
    // the callers of `reconcile`.
    await this.#current?.result.catch(() => {});
  }

  async #reconcile(signal: AbortSignal): Promise<void> {
    const { journal, recovery } = this.#options;
    const record = journal.read();
    if (record && record.runId === null) {
      const runId = await recovery.lookupRun(record, signal);
      await this.#assertOwner(record, signal);
      if (runId !== null) this.#run.recordId(runId);
    }
    // Read again, because `recordId` may just have added the run id that the first record lacked.
    const found = journal.read();
    if (!isOpenRun(found)) return;
    const finished = await recovery.verifyCleanup(found, signal);
    if (!finished) return;
    await this.#assertOwner(found, signal);
    // An abort may have come while the identity was read. Nothing is awaited after this check, so
    // `finish` can't be overtaken.
    signal.throwIfAborted();
    this.#run.finish(finished);
  }

  async #assertOwner({ owner, selection }: DiscoveryOwnerRecord, signal: AbortSignal): Promise<void> {
    signal.throwIfAborted();
    const identity = await this.#options.readIdentity(selection.projectId, signal);
    ensure(isSameAccount(identity, owner), 'FORBIDDEN');
  }
}
