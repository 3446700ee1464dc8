import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import {
  InteractionAnswer,
  InteractionRef,
} from '../../../shared/contracts/discovery/discovery-interaction.ts';
import {
  type ExplorationResumeCommand,
  ExplorationResumeReceipt,
  type WaitingResumeCommand,
} from '../../../shared/contracts/discovery/discovery-resume.ts';
import type { DiscoverySelection } from '../../../shared/contracts/discovery/discovery-selection.ts';
import { agreesWithRun, RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { Version } from '../../../shared/contracts/primitives.ts';
import {
  openSecureStore,
  type SecureFolder,
  type SecureJsonStore,
} from '../../host/storage/secure-json-store.ts';
import { type RunOwner, runFileKinds, runFileName, sha256Hex } from '../run/discovery-scope.ts';
import { ensure, isSameRecord, parseOrFail } from '../run/ensure.ts';
import { JournalFile } from './journal-file.ts';
import {
  answersExploration,
  DiscoveryOwnerRecord,
  fenceOfAnswer,
  followsAnswer,
  isBelow,
  isOpenRun,
  type OpenRunRecord,
  scopeOf,
} from './owner-record.ts';
import {
  assertPrivateAnswer,
  flattenWaitingResolution,
  matchesWaitingRequest,
  receiptIdentityKey,
  type WaitingRecoveryReceipt,
} from './waiting-recovery-receipt.ts';

/** The user's answer to a question that was open when the application ended. */
const WaitingAnswerChoice = z.strictObject({
  executionEpoch: Version,
  interactionRef: InteractionRef,
  answer: z.strictObject({
    ...InteractionAnswer.omit({ idempotencyKey: true }).shape,
    expectedRunVersion: Version,
    interactionVersion: Version,
  }),
});
export type WaitingAnswerChoice = z.infer<typeof WaitingAnswerChoice>;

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

  /** Begins anew, without the record if it can't be read although the keychain works. */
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

  /** The command with which the exploration goes on; the same one again while the run has not moved. */
  prepareExplorationRecovery(runId: string, given: RunFence): ExplorationResumeCommand {
    const fence = parseOrFail(RunFence, given);
    const record = this.#openRun(runId);
    const { waitingRecovery: waiting, explorationRecovery: last } = record;
    if (waiting) {
      const { receipt, adopted } = waiting;
      ensure(adopted && receipt?.status === 'PREPARING' && !isBelow(fence, receipt), 'VERSION_CONFLICT');
    }
    if (last && isSameRecord(fenceOf(last.request), fence)) return last.request;
    ensure(
      !last || (last.adopted && last.receipt !== undefined && !isBelow(fence, last.receipt)),
      'VERSION_CONFLICT',
    );

    const request: ExplorationResumeCommand = {
      commandRef: randomUUID(),
      ...fence,
      nativeCleanupConfirmed: true,
    };
    const predecessor = last?.receipt && { request: last.request, receipt: last.receipt };
    const explorationRecovery = { request, ...(predecessor && { predecessor }), adopted: false };
    this.#file.save(record, { ...record, explorationRecovery });
    return request;
  }

  recordExplorationRecoveryReceipt(runId: string, reply: ExplorationResumeReceipt): void {
    const receipt = parseOrFail(ExplorationResumeReceipt, reply, 'PROTOCOL_UNSUPPORTED');
    const record = this.#openRun(runId);
    const { explorationRecovery: entry } = record;
    ensure(entry !== undefined && answersExploration(record, entry.request, receipt), 'VERSION_CONFLICT');
    const known = entry.receipt;
    ensure(!known || isLaterReceipt(known, receipt), 'VERSION_CONFLICT');
    if (isSameRecord(known, receipt)) return;
    this.#file.save(record, { ...record, explorationRecovery: { ...entry, receipt } });
  }

  /** The run goes on from here: answers the position at which it does. */
  adoptExplorationRecovery(runId: string, reply: ExplorationResumeReceipt): RunFence {
    this.recordExplorationRecoveryReceipt(runId, reply);
    const record = this.#openRun(runId);
    const { explorationRecovery: entry } = record;
    ensure(entry?.receipt !== undefined && isCurrent(entry.receipt), 'VERSION_CONFLICT');
    if (!entry.adopted) {
      this.#file.save(record, { ...record, explorationRecovery: { ...entry, adopted: true } });
    }
    const { acceptedRunVersion, executionEpoch } = entry.receipt;
    return { expectedRunVersion: acceptedRunVersion, executionEpoch };
  }

  prepareWaitingRecovery(runId: string, given: WaitingAnswerChoice): WaitingResumeCommand {
    const choice = parseOrFail(WaitingAnswerChoice, given);
    assertPrivateAnswer(choice.answer.answer);
    const record = this.#openRun(runId);
    const { explorationRecovery: exploration, waitingRecovery: last } = record;
    const fence = fenceOfAnswer(choice);
    if (exploration) {
      const { adopted, receipt } = exploration;
      ensure(adopted && receipt !== undefined && !isBelow(fence, receipt), 'VERSION_CONFLICT');
    }
    if (last && isSameRecord(choiceOf(last.request), choice)) return last.request;
    ensure(
      !last ||
        (last.adopted &&
          last.receipt?.status === 'PREPARING' &&
          last.request.interactionRef !== choice.interactionRef &&
          followsAnswer(fence, last.receipt)),
      'VERSION_CONFLICT',
    );

    const commandRef = randomUUID();
    const request: WaitingResumeCommand = {
      commandRef,
      executionEpoch: choice.executionEpoch,
      nativeCleanupConfirmed: true,
      interactionRef: choice.interactionRef,
      answer: { ...choice.answer, idempotencyKey: commandRef },
    };
    const predecessor = last?.receipt && { request: last.request, receipt: last.receipt };
    const waitingRecovery = { request, adopted: false, ...(predecessor && { predecessor }) };
    this.#file.save(record, { ...record, waitingRecovery });
    return request;
  }

  /** Takes the service's reply to the answer as it came. */
  recordWaitingRecoveryReceipt(runId: string, reply: unknown): void {
    const receipt = flattenWaitingResolution(reply);
    const record = this.#openRun(runId);
    const { waitingRecovery: entry, selection } = record;
    const run = { projectId: selection.projectId, runId };
    ensure(entry !== undefined && matchesWaitingRequest(entry.request, receipt, run), 'VERSION_CONFLICT');
    const known = entry.receipt;
    ensure(!known || isLaterReceipt(known, receipt), 'VERSION_CONFLICT');
    if (isSameRecord(known, receipt)) return;
    this.#file.save(record, { ...record, waitingRecovery: { ...entry, receipt } });
  }

  adoptWaitingRecovery(
    runId: string,
    reply: unknown,
  ): RunFence & { status: WaitingRecoveryReceipt['status'] } {
    this.recordWaitingRecoveryReceipt(runId, reply);
    const record = this.#openRun(runId);
    const { waitingRecovery: entry } = record;
    ensure(entry?.receipt !== undefined && isCurrent(entry.receipt), 'VERSION_CONFLICT');
    if (!entry.adopted) {
      this.#file.save(record, { ...record, waitingRecovery: { ...entry, adopted: true } });
    }
    const { acceptedRunVersion, executionEpoch, status } = entry.receipt;
    return { expectedRunVersion: acceptedRunVersion, executionEpoch, status };
  }

  /** The run is over and has left nothing on the device. */
  confirmCleanup(runId: string): void {
    const record = this.read();
    ensure(record?.reservationState === 'REQUESTED' && record.runId === runId, 'VERSION_CONFLICT');
    const { waitingRecovery: _answered, ...others } = record;
    this.#file.save(record, { ...others, cleanupConfirmed: true });
    this.retryCleanup();
  }

  /** Removes what is kept of a finished run; whether nothing is left to do. Never fails. */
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
}

const fenceOf = ({ expectedRunVersion, executionEpoch }: RunFence): RunFence => ({
  expectedRunVersion,
  executionEpoch,
});

const isCurrent = (receipt: ExplorationResumeReceipt | WaitingRecoveryReceipt) =>
  agreesWithRun({ ...receipt, replayed: false });

function isLaterReceipt<Receipt extends ExplorationResumeReceipt | WaitingRecoveryReceipt>(
  known: Receipt,
  receipt: Receipt,
): boolean {
  return (
    receiptIdentityKey(known) === receiptIdentityKey(receipt) &&
    receipt.currentRunVersion >= known.currentRunVersion &&
    receipt.currentExecutionEpoch >= known.currentExecutionEpoch
  );
}

function choiceOf({ executionEpoch, interactionRef, answer }: WaitingResumeCommand): WaitingAnswerChoice {
  const { idempotencyKey: _key, ...given } = answer;
  return { executionEpoch, interactionRef, answer: given };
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
