import { randomUUID } from 'node:crypto';
import {
  type ExplorationResumeCommand,
  ExplorationResumeReceipt,
  type WaitingResumeCommand,
} from '../../../shared/contracts/discovery/discovery-resume.ts';
import type { DiscoverySelection } from '../../../shared/contracts/discovery/discovery-selection.ts';
import { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import {
  openSecureStore,
  type SecureFolder,
  type SecureJsonStore,
} from '../../core/storage/secure-json-store.ts';
import { type RunOwner, runFileKinds, runFileName, sha256Hex } from '../run/discovery-scope.ts';
import { ensure, isSameRecord, parseOrFail } from '../run/ensure.ts';
import { fenceAfter, isSameFence } from '../run/run-position.ts';
import { JournalFile } from './journal-file.ts';
import {
  answersExploration,
  DiscoveryOwnerRecord,
  fenceOfAnswer,
  followsAnswer,
  isOpenRun,
  type OpenRunRecord,
  scopeOf,
} from './owner-record.ts';
import { beginRecovery, hasGoneOn, withReceipt } from './recovery-entry.ts';
import { answerOf, WaitingAnswerChoice } from './waiting-answer-choice.ts';
import {
  assertPrivateAnswer,
  flattenWaitingResolution,
  matchesWaitingRequest,
  type WaitingRecoveryReceipt,
} from './waiting-recovery-receipt.ts';

type OwnerJournalOptions = {
  store: SecureJsonStore;
  /** Removes what is kept of a run that is over and cleaned up. */
  purgeConfirmed: (record: OpenedRunRecord) => void;
  /** Keeps a copy of a record whose run a new start displaces. */
  archiveInterrupted: (record: DiscoveryOwnerRecord) => void;
};
type OpenedRunRecord = DiscoveryOwnerRecord & { runId: string };

/**
 * Knows which run this computer has started last, for whom, and how far its recovery has come. Every step is
 * written before the service is asked for it, so that after a crash the same command goes out again.
 */
export class DiscoveryOwnerJournal {
  readonly #file: JournalFile<DiscoveryOwnerRecord>;
  readonly #options: OwnerJournalOptions;

  constructor(options: OwnerJournalOptions) {
    this.#options = options;
    this.#file = new JournalFile(options.store, DiscoveryOwnerRecord);
  }

  read(): DiscoveryOwnerRecord | null {
    return this.#file.read();
  }

  /** Tries the file again after a fault. Not during a run, which relies on what was read before. */
  retry(): void {
    this.#file.retry();
  }

  /** Allows reading and writing again after a fault, and removes a record that can't be read. */
  renew(): void {
    this.#file.renew();
  }

  /** The first write of a start, before anything is asked or sent. */
  begin(owner: RunOwner, selection: DiscoverySelection, startKey: string): void {
    const last = this.read();
    ensure(!last?.cleanupConfirmed || this.retryCleanup(), 'STORAGE_FAILED');
    if (last && !last.cleanupConfirmed && last.reservationState !== 'ABANDONED') {
      this.#options.archiveInterrupted(last);
    }
    const next = parseOrFail(DiscoveryOwnerRecord, {
      version: 1,
      owner,
      selection,
      startKey,
      runId: null,
      cleanupConfirmed: false,
      reservationState: 'PREPARING',
    });
    this.#file.save(last && this.read(), next);
  }

  /** The last write before the reservation leaves this computer: from now on a run may exist. */
  markRequested(): void {
    this.#leavePreparation('REQUESTED');
  }

  abandonPreparation(): void {
    this.#leavePreparation('ABANDONED');
  }

  recordRun(runId: string): void {
    const record = this.read();
    const isExpected = record?.runId === null || record?.runId === runId;
    ensure(
      record?.reservationState === 'REQUESTED' && !record.cleanupConfirmed && isExpected,
      'VERSION_CONFLICT',
    );
    this.#file.save(record, { ...record, runId });
  }

  /** The command with which the exploration goes on. As long as the run has not moved, it stays the same. */
  prepareExplorationRecovery(runId: string, given: RunFence): ExplorationResumeCommand {
    const fence = parseOrFail(RunFence, given);
    const record = this.#openRun(runId);
    const { waitingRecovery: answered, explorationRecovery: last } = record;
    const isAnswered = !answered || (hasGoneOn(answered, fence) && answered.receipt?.status === 'PREPARING');
    ensure(isAnswered, 'VERSION_CONFLICT');
    if (last && isSameFence(last.request, fence)) return last.request;
    ensure(!last || hasGoneOn(last, fence), 'VERSION_CONFLICT');

    const request = { commandRef: randomUUID(), ...fence, nativeCleanupConfirmed: true } as const;
    this.#update(record, { explorationRecovery: beginRecovery(last, request) });
    return request;
  }

  recordExplorationRecoveryReceipt(runId: string, reply: ExplorationResumeReceipt): void {
    const receipt = parseOrFail(ExplorationResumeReceipt, reply, 'PROTOCOL_UNSUPPORTED');
    const record = this.#openRun(runId);
    const { explorationRecovery: entry } = record;
    ensure(entry !== undefined && answersExploration(record, entry.request, receipt), 'VERSION_CONFLICT');
    this.#update(record, { explorationRecovery: withReceipt(entry, receipt) });
  }

  /** Notes that the run goes on after the recovery, and returns its position. */
  adoptExplorationRecovery(runId: string, reply: ExplorationResumeReceipt): RunFence {
    this.recordExplorationRecoveryReceipt(runId, reply);
    const record = this.#openRun(runId);
    const { explorationRecovery: entry } = record;
    ensure(entry?.receipt !== undefined, 'VERSION_CONFLICT');
    const fence = fenceAfter(entry.receipt);
    this.#update(record, { explorationRecovery: { ...entry, adopted: true } });
    return fence;
  }

  /** The command that carries the answer. For the same answer it stays the same. */
  prepareWaitingRecovery(runId: string, given: WaitingAnswerChoice): WaitingResumeCommand {
    const choice = parseOrFail(WaitingAnswerChoice, given);
    assertPrivateAnswer(choice.answer.answer);
    const record = this.#openRun(runId);
    const { explorationRecovery: explored, waitingRecovery: last } = record;
    const fence = fenceOfAnswer(choice);
    ensure(!explored || hasGoneOn(explored, fence), 'VERSION_CONFLICT');
    if (last && isSameRecord(answerOf(last.request), choice)) return last.request;
    const isNext =
      !last ||
      (last.adopted &&
        last.receipt?.status === 'PREPARING' &&
        last.request.interactionRef !== choice.interactionRef &&
        followsAnswer(fence, last.receipt));
    ensure(isNext, 'VERSION_CONFLICT');

    const commandRef = randomUUID();
    const request: WaitingResumeCommand = {
      commandRef,
      executionEpoch: choice.executionEpoch,
      nativeCleanupConfirmed: true,
      interactionRef: choice.interactionRef,
      answer: { ...choice.answer, idempotencyKey: commandRef },
    };
    this.#update(record, { waitingRecovery: beginRecovery(last, request) });
    return request;
  }

  /** Notes the service's reply to the answer, once it proves to belong to it. */
  recordWaitingRecoveryReceipt(runId: string, reply: unknown): void {
    const receipt = flattenWaitingResolution(reply);
    const record = this.#openRun(runId);
    const { waitingRecovery: entry, selection } = record;
    const run = { projectId: selection.projectId, runId };
    ensure(entry !== undefined && matchesWaitingRequest(entry.request, receipt, run), 'VERSION_CONFLICT');
    this.#update(record, { waitingRecovery: withReceipt(entry, receipt) });
  }

  adoptWaitingRecovery(
    runId: string,
    reply: unknown,
  ): RunFence & { status: WaitingRecoveryReceipt['status'] } {
    this.recordWaitingRecoveryReceipt(runId, reply);
    const record = this.#openRun(runId);
    const { waitingRecovery: entry } = record;
    ensure(entry?.receipt !== undefined, 'VERSION_CONFLICT');
    const position = { ...fenceAfter(entry.receipt), status: entry.receipt.status };
    this.#update(record, { waitingRecovery: { ...entry, adopted: true } });
    return position;
  }

  /** Notes that the run is over and has left nothing on the device. */
  confirmCleanup(runId: string): void {
    const record = this.read();
    ensure(record?.reservationState === 'REQUESTED' && record.runId === runId, 'VERSION_CONFLICT');
    const { waitingRecovery: _answered, ...others } = record;
    this.#file.save(record, { ...others, cleanupConfirmed: true });
    this.retryCleanup();
  }

  /** Removes what is kept of a finished run. Returns whether nothing is left, and never fails. */
  retryCleanup(): boolean {
    try {
      const record = this.read();
      if (!record) return true;
      const { runId, cleanupConfirmed, waitingRecovery, ...others } = record;
      if (!cleanupConfirmed || runId === null) return false;
      if (waitingRecovery) this.#file.save(record, { ...others, runId, cleanupConfirmed });
      this.#options.purgeConfirmed({ ...record, runId });
      return true;
    } catch {
      return false;
    }
  }

  #leavePreparation(reservationState: 'REQUESTED' | 'ABANDONED'): void {
    const record = this.read();
    ensure(record?.reservationState === 'PREPARING', 'VERSION_CONFLICT');
    this.#file.save(record, { ...record, reservationState });
  }

  #openRun(runId: string): OpenRunRecord {
    const record = this.read();
    ensure(isOpenRun(record) && record.runId === runId, 'VERSION_CONFLICT');
    return record;
  }

  /** Saves the change, unless the record holds it already. */
  #update(
    record: OpenRunRecord,
    change: Pick<DiscoveryOwnerRecord, 'explorationRecovery' | 'waitingRecovery'>,
  ): void {
    const next = { ...record, ...change };
    if (!isSameRecord(record, next)) this.#file.save(record, next);
  }
}

export function openDiscoveryOwnerJournal(folder: SecureFolder): DiscoveryOwnerJournal {
  const openStore = (name: string) => openSecureStore(folder, name, { durable: true });
  return new DiscoveryOwnerJournal({
    store: openStore('discovery-owner.enc'),
    purgeConfirmed: (record) => {
      for (const kind of runFileKinds) openStore(runFileName(kind, scopeOf(record))).clear();
    },
    archiveInterrupted: (record) => {
      const key = sha256Hex(JSON.stringify([record.owner, record.startKey]));
      openStore(`discovery-interrupted-${key}.enc`).save(record);
    },
  });
}
