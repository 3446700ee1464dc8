/*
 * Keeps one entry for each action of a run, so that after a crash it is clear which actions may
 * have reached the device. An action is noted by plan, moved through its phases by mark and closed
 * by acknowledge; assertRunnable refuses to go on while an action of the same epoch is not
 * acknowledged. These methods start with #restore, which reads the file once and then answers from
 * #persisted. Changes go through #flush, which writes the whole list and takes it into #persisted
 * only after the file has been saved.
 */
import { z } from 'zod';
import { DISCOVERY_LIMITS } from '../../../shared/contracts/discovery/discovery-limits.ts';
import { serializeActionCommand } from '../../../shared/contracts/discovery/exploring/action-command-text.ts';
import { ActionCommand } from '../../../shared/contracts/discovery/exploring/discovery-action.ts';
import { DiscoveryRef, Sha256Hex, Version } from '../../../shared/contracts/primitives.ts';
import { isDistinct, rule } from '../../../shared/contracts/record-rule.ts';
import type { SecureFolder, SecureJsonStore } from '../../core/storage/secure-json-store.ts';
import { DiscoveryScope, openRunFile, sha256Hex } from '../run/discovery-scope.ts';
import { ensure, isSameRecord, parseOrFail } from '../run/ensure.ts';
import { JournalFile } from './journal-file.ts';

/**
 * PLANNED is where plan starts an entry, and DISPATCHING covers the time in which the device may
 * be acting. UNKNOWN is also what #restore makes of a DISPATCHING entry that it finds in the file.
 */
const EntryPhase = z.enum(['PLANNED', 'DISPATCHING', 'OBSERVED', 'UNKNOWN']);
type EntryPhase = z.infer<typeof EntryPhase>;

/**
 * An entry has an afterObservationRef exactly when it is OBSERVED, and only such an entry can be
 * acknowledged. Marking an action OBSERVED without a reference therefore fails, as does moving an
 * acknowledged one to UNKNOWN. An entry stored without serverAcknowledged counts as not
 * acknowledged.
 */
export const DiscoveryActionEntry = z
  .strictObject({
    actionKey: DiscoveryRef,
    /** The observation on which the action was decided, and the run's version then. */
    observationRef: DiscoveryRef,
    expectedRunVersion: Version,
    executionEpoch: Version,
    payloadHash: Sha256Hex,
    phase: EntryPhase,
    afterObservationRef: DiscoveryRef.nullable(),
    serverAcknowledged: z.boolean().default(false),
  })
  .check(
    rule(
      ({ phase, afterObservationRef, serverAcknowledged }) =>
        (phase === 'OBSERVED') === (afterObservationRef !== null) &&
        (phase === 'OBSERVED' || !serverAcknowledged),
    ),
  );
export type DiscoveryActionEntry = z.infer<typeof DiscoveryActionEntry>;

/**
 * Each actionKey occurs once, as entries are looked up and replaced by it alone.
 */
const DiscoveryActionJournalFile = z.strictObject({
  version: z.literal(1),
  scope: DiscoveryScope,
  entries: z
    .array(DiscoveryActionEntry)
    .max(DISCOVERY_LIMITS.actions)
    .refine((entries) => isDistinct(entries.map(({ actionKey }) => actionKey))),
});
type DiscoveryActionJournalFile = z.infer<typeof DiscoveryActionJournalFile>;

/**
 * An entry holds this hash in place of the action itself. It is how plan tells a repeated command
 * from another one under the same key.
 */
export const actionHash = (command: ActionCommand) => sha256Hex(serializeActionCommand(command));

/** Knows of each action of a run whether it was planned, perhaps done, observed or acknowledged. */
export class DiscoveryActionJournal {
  readonly scope: DiscoveryScope;
  readonly #file: JournalFile<DiscoveryActionJournalFile>;
  /** What this journal has last read or written; a file that says something else has another writer. */
  #persisted: DiscoveryActionJournalFile | null | undefined;

  constructor(scope: DiscoveryScope, store: SecureJsonStore) {
    const own = Object.freeze(parseOrFail(DiscoveryScope, scope));
    this.scope = own;
    // A file of another scope doesn't pass the schema, so it ends in STORAGE_FAILED and is not
    // taken for an empty journal.
    const isOwn = (file: DiscoveryActionJournalFile) => isSameRecord(file.scope, own);
    this.#file = new JournalFile(store, DiscoveryActionJournalFile.check(rule(isOwn)));
  }

  /** Fails while the outcome of an earlier action of this epoch is open. */
  assertRunnable(executionEpoch: number): void {
    const entries = this.#restore();
    ensure(Number.isInteger(executionEpoch) && executionEpoch >= 1, 'INPUT_INVALID');
    // Entries of other epochs don't block. With an UNKNOWN entry in epoch 1, assertRunnable(2)
    // passes and assertRunnable(1) fails. A merely PLANNED entry of the same epoch blocks too.
    const isSettled = (entry: DiscoveryActionEntry) =>
      entry.executionEpoch !== executionEpoch || entry.serverAcknowledged;
    ensure(entries.every(isSettled), 'ACTION_UNKNOWN');
  }

  /** Notes a planned action. One that was noted before is returned as it stands now. */
  plan(given: ActionCommand): DiscoveryActionEntry {
    const entries = this.#restore();
    const command = parseOrFail(ActionCommand, given);
    const { actionKey, observationRef, expectedRunVersion, executionEpoch } = command;
    const payloadHash = actionHash(command);
    // This comes before the quota, so that a known action can still be taken up when the journal
    // is full.
    const known = entries.find((entry) => entry.actionKey === actionKey);
    if (known) {
      ensure(known.payloadHash === payloadHash, 'VERSION_CONFLICT');
      return { ...known };
    }
    ensure(entries.length < DISCOVERY_LIMITS.actions, 'QUOTA_EXCEEDED');
    const entry: DiscoveryActionEntry = {
      actionKey,
      observationRef,
      expectedRunVersion,
      executionEpoch,
      payloadHash,
      phase: 'PLANNED',
      afterObservationRef: null,
      serverAcknowledged: false,
    };
    this.#flush([...entries, entry]);
    return entry;
  }

  /**
   * The step that settles an action for assertRunnable. It needs an OBSERVED entry; acknowledging
   * again writes nothing.
   */
  acknowledge(actionKey: string): void {
    const entry = this.#restore().find((candidate) => candidate.actionKey === actionKey);
    ensure(entry?.phase === 'OBSERVED', 'ACTION_UNKNOWN');
    if (!entry.serverAcknowledged) this.#replace({ ...entry, serverAcknowledged: true });
  }

  /**
   * Moves an entry on, if it is still in the phase the caller believes it to be in. Nothing is
   * written when the phase, the step or the resulting entry is refused.
   */
  mark(
    actionKey: string,
    from: EntryPhase,
    to: EntryPhase,
    afterObservationRef: string | null = null,
  ): DiscoveryActionEntry {
    const entry = this.#restore().find((candidate) => candidate.actionKey === actionKey);
    // PLANNED leads to DISPATCHING and nowhere else, and DISPATCHING is entered from PLANNED
    // alone. So PLANNED to OBSERVED is refused, while UNKNOWN to OBSERVED passes.
    const isStep = (from === 'PLANNED') === (to === 'DISPATCHING');
    ensure(entry?.phase === from && isStep, 'ACTION_UNKNOWN');
    const marked = parseOrFail(DiscoveryActionEntry, { ...entry, phase: to, afterObservationRef });
    this.#replace(marked);
    return marked;
  }

  /** An action found under way was interrupted by the end of its process: the device may have done it or not. */
  #restore(): readonly DiscoveryActionEntry[] {
    // After the first read the entries come from memory, so without this check a fault of the file
    // would go unnoticed here.
    this.#file.assertSound();
    // Undefined means not read yet, null means read and found empty. The change to UNKNOWN must
    // happen on the first read only, as a later DISPATCHING entry is one that this journal has
    // marked itself.
    if (this.#persisted === undefined) {
      this.#persisted = this.#file.read();
      const entries = this.#persisted?.entries ?? [];
      if (entries.some(({ phase }) => phase === 'DISPATCHING')) {
        this.#flush(
          entries.map((entry) => (entry.phase === 'DISPATCHING' ? { ...entry, phase: 'UNKNOWN' } : entry)),
        );
      }
    }
    return this.#persisted?.entries ?? [];
  }

  #replace(changed: DiscoveryActionEntry): void {
    const entries = this.#persisted?.entries ?? [];
    this.#flush(entries.map((entry) => (entry.actionKey === changed.actionKey ? changed : entry)));
  }

  #flush(entries: DiscoveryActionEntry[]): void {
    const file: DiscoveryActionJournalFile = { version: 1, scope: this.scope, entries };
    // The save fails if the file differs from #persisted. In that case #persisted stays as it was
    // and the file refuses further use.
    this.#file.save(this.#persisted ?? null, file);
    this.#persisted = file;
  }
}

export const openDiscoveryActionJournal = (folder: SecureFolder, scope: DiscoveryScope) =>
  new DiscoveryActionJournal(scope, openRunFile(folder, 'actions', parseOrFail(DiscoveryScope, scope)));
