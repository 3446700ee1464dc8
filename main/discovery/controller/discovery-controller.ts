import type { z } from 'zod';
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  CancelIntent,
  DiscoveryAnswer,
  DiscoveryExplorationResumeRequest,
  DiscoveryResumeRequest,
  type DiscoveryRunRef,
  WaitingResumeRequest,
} from '../../../shared/contracts/discovery/discovery-requests.ts';
import {
  DiscoverySelection,
  DiscoveryStartIntent,
} from '../../../shared/contracts/discovery/discovery-selection.ts';
import { DiscoveryQuestion, DiscoveryState } from '../../../shared/contracts/discovery/discovery-state.ts';
import { Language } from '../../../shared/contracts/primitives.ts';
import { joinSignals, timeLimit } from '../../host/cancellation/cancellation.ts';
import { RequestLog } from '../../host/diagnostics/request-log.ts';
import {
  type DiscoveryController as DiscoveryControllerPort,
  idleDiscoveryState,
} from '../../host/ports/discovery-ports.ts';
import { isSameAccount, type LocalIdentity } from '../../host/session/server-origin.ts';
import type { DiscoveryOwnerJournal } from '../journals/owner-journal.ts';
import { type DiscoveryOwnerRecord, isOpenRun, type OpenRunRecord } from '../journals/owner-record.ts';
import { coded, ensure, parseOrFail } from '../run/ensure.ts';
import type { ResumeHooks, RunHooks } from '../run/run-hooks.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import { isSameRun } from '../service/run-control.ts';
import type { Launched, LaunchOptions } from '../start/launch-discovery.ts';
import { LiveWork } from './live-work.ts';

const reconciliationLimitMs = 15_000;

/** What can be done about a run that an earlier launch of the application has left behind. */
export type DiscoveryRecovery = {
  resumeExploration(
    record: OpenRunRecord,
    request: DiscoveryExplorationResumeRequest,
    signal: AbortSignal,
    hooks: ResumeHooks,
  ): Promise<SessionOutcome>;
  resumeWaiting(
    record: OpenRunRecord,
    request: WaitingResumeRequest,
    signal: AbortSignal,
    hooks: ResumeHooks,
  ): Promise<SessionOutcome>;
  resumeAssets(
    record: OpenRunRecord,
    request: DiscoveryResumeRequest,
    signal: AbortSignal,
    registerStop: RunHooks['registerStop'],
  ): Promise<SessionOutcome>;
  cancel(
    record: OpenRunRecord,
    intent: CancelIntent,
    locale: Language,
    signal: AbortSignal,
  ): Promise<SessionOutcome>;
  lookupRun(record: DiscoveryOwnerRecord, signal: AbortSignal): Promise<string | null>;
  verifyCleanup(record: OpenRunRecord, signal: AbortSignal): Promise<FinishedRun | null>;
};

type FinishedRun = Pick<DiscoveryState, 'outcome' | 'errorCode'>;

type DiscoveryControllerOptions = {
  journal: DiscoveryOwnerJournal;
  recovery: DiscoveryRecovery;
  /** Whether something else on this computer holds a device. */
  isExternallyBusy: () => boolean;
  readIdentity: (projectId: string, signal: AbortSignal) => Promise<LocalIdentity>;
  launch: (options: LaunchOptions) => Promise<Launched>;
};

/**
 * Explores one app at a time. Decides what may begin and shows how far it is; what it begins tells it through hooks, and
 * is heard only as long as it is the work under way.
 */
export class DiscoveryController implements DiscoveryControllerPort {
  readonly #options: DiscoveryControllerOptions;
  #log = new RequestLog();
  #state: DiscoveryState = idleDiscoveryState;
  #work: LiveWork | undefined;
  #isRestored = false;
  /** Whether the run of the journal can be taken up, cancelled or found ended. */
  #isRecoverable = false;
  #owner: LocalIdentity | null = null;
  #reconciliation: { controller: AbortController; result: Promise<DiscoveryState> } | undefined;

  constructor(options: DiscoveryControllerOptions) {
    this.#options = options;
  }

  isBusy(): boolean {
    this.#restore();
    return this.#work !== undefined || this.#reconciliation !== undefined;
  }

  getRecoveryOwner(): LocalIdentity | null {
    this.#restore();
    return this.#owner && { ...this.#owner };
  }

  getState(): DiscoveryState {
    this.#restore();
    const diagnostics = this.#log.snapshot();
    const waitingRecovery = this.#state.phase === 'RECOVERY_REQUIRED' && this.#describeWaitingRecovery();
    return DiscoveryState.parse({
      ...this.#state,
      ...(diagnostics.length > 0 && { diagnostics }),
      ...(waitingRecovery && { waitingRecovery }),
    });
  }

  async start(
    selection: DiscoverySelection,
    intent: DiscoveryStartIntent,
    locale: Language,
  ): Promise<DiscoveryState> {
    if (!this.isBusy()) this.#log = new RequestLog();
    return this.#log.run('START', async () => {
      const input = {
        selection: parseOrFail(DiscoverySelection, selection),
        intent: parseOrFail(DiscoveryStartIntent, intent),
        locale: parseOrFail(Language, locale),
      };
      ensure(!this.isBusy() && !this.#options.isExternallyBusy(), 'VERSION_CONFLICT');
      return this.#start(input);
    });
  }

  async resumeExploration(given: DiscoveryExplorationResumeRequest): Promise<DiscoveryState> {
    const { resumeExploration } = this.#options.recovery;
    return this.#resume(DiscoveryExplorationResumeRequest, given, 'STARTING', resumeExploration);
  }

  async resumeWaiting(given: WaitingResumeRequest): Promise<DiscoveryState> {
    return this.#resume(WaitingResumeRequest, given, 'STARTING', this.#options.recovery.resumeWaiting);
  }

  async resumeAssets(given: DiscoveryResumeRequest): Promise<DiscoveryState> {
    const { resumeAssets } = this.#options.recovery;
    return this.#resume(DiscoveryResumeRequest, given, 'FINALIZING', (record, request, signal, hooks) =>
      resumeAssets(record, request, signal, hooks.registerStop),
    );
  }

  async cancel(run: DiscoveryRunRef, given: CancelIntent, locale: Language = 'ko'): Promise<DiscoveryState> {
    this.#restore();
    return this.#log.run('STOP', async () => {
      const intent = parseOrFail(CancelIntent, given);
      if (this.#work) return this.#stop(this.#work, run, intent);
      this.#assertRecoverable(run);
      const { cancel } = this.#options.recovery;
      const work = this.#begin('STOPPING', true);
      await this.#conclude(
        work,
        this.#recover(run, (record) => cancel(record, intent, locale, work.signal)),
      );
      const { phase, errorCode } = this.#state;
      if (phase !== 'FINISHED') throw new DiscoveryContractError(errorCode ?? 'ACTION_UNKNOWN');
      return this.getState();
    });
  }

  async answer(
    run: DiscoveryRunRef,
    interactionRef: string,
    given: DiscoveryAnswer,
  ): Promise<DiscoveryState> {
    return this.#log.run('ANSWER', async () => {
      const answer = parseOrFail(DiscoveryAnswer, given);
      const submit = this.#work?.answer;
      const isOpen = this.#isAt(run) && this.#state.question?.interactionRef === interactionRef;
      ensure(isOpen && submit !== undefined, 'VERSION_CONFLICT');
      await submit(answer);
      return this.getState();
    });
  }

  /** Finds out whether the run that was left behind has ended meanwhile. Whoever asks during that waits for it too. */
  async reconcileRecovery(): Promise<DiscoveryState> {
    this.#restore();
    if (this.#reconciliation) return this.#reconciliation.result;
    if (this.#work || !this.#isRecoverable || this.#state.phase !== 'RECOVERY_REQUIRED')
      return this.getState();
    const controller = new AbortController();
    const signal = joinSignals(controller.signal, timeLimit(reconciliationLimitMs));
    const result = this.#reconcile(signal).finally(() => {
      this.#reconciliation = undefined;
    });
    this.#reconciliation = { controller, result };
    return result;
  }

  invalidate(): void {
    this.#log.clear();
    this.#reconciliation?.controller.abort();
    if (!this.#work) return;
    this.#work.abort();
    this.#enter('RECOVERY_REQUIRED', { errorCode: 'ACTION_UNKNOWN' });
  }

  /** Forgets a journal that can't be read; one that can be is kept, with the run that it may still have to end. */
  renew(): void {
    if (this.isBusy()) return;
    this.#options.journal.renew();
    this.#isRestored = false;
    this.#isRecoverable = false;
    this.#owner = null;
    this.#state = idleDiscoveryState;
  }

  /** Takes up what the last launch of the application has left, at the first question about it. */
  #restore(): void {
    if (this.#isRestored) return;
    this.#isRestored = true;
    const { journal } = this.#options;
    try {
      const record = journal.read();
      if (record?.cleanupConfirmed) journal.retryCleanup();
      if (record?.reservationState === 'PREPARING') journal.abandonPreparation();
      if (!record || record.cleanupConfirmed || record.reservationState !== 'REQUESTED') return;
      const { projectId, packageSnapshot, deviceKeySnapshot } = record.selection;
      this.#isRecoverable = true;
      this.#owner = record.owner;
      this.#state = {
        ...idleDiscoveryState,
        phase: 'RECOVERY_REQUIRED',
        projectId,
        runId: record.runId,
        errorCode: 'ACTION_UNKNOWN',
        previousConnection: { projectId, packageSnapshot, deviceKeySnapshot },
      };
    } catch {
      this.#enter('RECOVERY_REQUIRED', { errorCode: 'STORAGE_FAILED' });
    }
  }

  async #start(input: Pick<LaunchOptions, 'selection' | 'intent' | 'locale'>): Promise<DiscoveryState> {
    const { journal, readIdentity, launch } = this.#options;
    const { selection, intent } = input;
    const { projectId } = selection;
    this.#isRecoverable = false;
    this.#state = { ...idleDiscoveryState, phase: 'STARTING', projectId };
    const work = this.#begin('STARTING');
    try {
      const identity = await readIdentity(projectId, work.signal);
      journal.begin(identity, selection, intent.idempotencyKey);
      this.#owner = { ...identity };
      const { reservation, completion } = await launch({
        ...input,
        signal: work.signal,
        hooks: this.#hooksOf(work),
        beforeReservation: () => {
          ensure(this.#isLive(work), 'VERSION_CONFLICT');
          journal.markRequested();
        },
      });
      this.#recordRun(reservation.run.runId);
      if (!completion) {
        // Another start has made this run, and drives it or has lost it.
        this.#end(work);
        this.#enter('RECOVERY_REQUIRED', { errorCode: 'ACTION_UNKNOWN' });
        return this.getState();
      }
      if (this.#isLive(work) && this.#state.phase === 'STARTING') this.#enter('RUNNING');
      void this.#conclude(work, completion, 'INTERNAL_ERROR');
      return this.getState();
    } catch (error) {
      this.#end(work);
      throw this.#giveUpStart(coded(error));
    }
  }

  /** Nothing is left of a start that the service was not asked for; any other may have made a run. */
  #giveUpStart(failure: ReturnType<typeof coded>): Error {
    const { journal } = this.#options;
    try {
      if (journal.read()?.reservationState === 'PREPARING') {
        journal.abandonPreparation();
        this.#state = idleDiscoveryState;
        this.#owner = null;
        return failure;
      }
    } catch (error) {
      failure = coded(error);
    }
    this.#enter('RECOVERY_REQUIRED', { errorCode: failure.code });
    return failure;
  }

  async #resume<Request extends DiscoveryRunRef>(
    schema: z.ZodType<Request>,
    given: Request,
    phase: 'STARTING' | 'FINALIZING',
    resume: (
      record: OpenRunRecord,
      request: Request,
      signal: AbortSignal,
      hooks: ResumeHooks,
    ) => Promise<SessionOutcome>,
  ): Promise<DiscoveryState> {
    this.#restore();
    return this.#log.run('RECOVER', async () => {
      const request = parseOrFail(schema, given);
      ensure(!this.#options.isExternallyBusy(), 'VERSION_CONFLICT');
      this.#assertRecoverable(request);
      const work = this.#begin(phase);
      const resumed = this.#recover(request, (record) =>
        resume(record, request, work.signal, this.#hooksOf(work)),
      );
      void this.#conclude(work, resumed);
      return this.getState();
    });
  }

  /** Works on the run that the journal holds, once nobody else looks at it. */
  async #recover(
    run: DiscoveryRunRef,
    operation: (record: OpenRunRecord) => Promise<SessionOutcome>,
  ): Promise<SessionOutcome> {
    const reconciliation = this.#reconciliation;
    reconciliation?.controller.abort();
    await reconciliation?.result.catch(() => {});
    this.#work?.signal.throwIfAborted();
    const record = this.#options.journal.read();
    ensure(isOpenRun(record) && record.runId === run.runId, 'VERSION_CONFLICT');
    return operation(record);
  }

  #assertRecoverable(run: DiscoveryRunRef): void {
    const isIdle = this.#isRecoverable && !this.#work && this.#state.phase === 'RECOVERY_REQUIRED';
    ensure(isIdle, 'VERSION_CONFLICT');
    ensure(this.#isAt(run), 'FORBIDDEN');
  }

  async #stop(work: LiveWork, run: DiscoveryRunRef, intent: CancelIntent): Promise<DiscoveryState> {
    ensure(this.#isAt(run), 'VERSION_CONFLICT');
    // A run that was given up ends by itself.
    ensure(!work.signal.aborted && !work.isCancellation, 'VERSION_CONFLICT');
    const { isExploring } = work;
    this.#enter('STOPPING');
    const stop = await work.whenStoppable();
    // An exploration that has ended by itself meanwhile goes on to the results, if they are wanted.
    if (isExploring && !work.isExploring && intent.preserveResults) this.#enter('FINALIZING');
    else await stop?.(intent);
    await work.whenEnded;
    return this.getState();
  }

  /** Takes note of how the work under way has ended. Only what left nothing on the device is finished. */
  async #conclude(
    work: LiveWork,
    result: Promise<SessionOutcome>,
    fallback: DiscoveryErrorCode = 'ACTION_UNKNOWN',
  ): Promise<void> {
    try {
      const { outcome, cleanupConfirmed, errorCode } = await result;
      ensure(cleanupConfirmed, errorCode ?? 'ACTION_UNKNOWN');
      this.#finish({ outcome, errorCode });
    } catch (error) {
      this.#isRecoverable = true;
      this.#enter('RECOVERY_REQUIRED', { errorCode: coded(error, fallback).code });
    } finally {
      this.#end(work);
    }
  }

  #finish(run: FinishedRun): void {
    const { runId } = this.#state;
    ensure(runId !== null, 'VERSION_CONFLICT');
    this.#options.journal.confirmCleanup(runId);
    this.#isRecoverable = false;
    this.#enter('FINISHED', { ...run, cleanupConfirmed: true });
  }

  async #reconcile(signal: AbortSignal): Promise<DiscoveryState> {
    const { journal, recovery, readIdentity } = this.#options;
    const assertOwner = async ({ owner, selection }: DiscoveryOwnerRecord) => {
      signal.throwIfAborted();
      ensure(isSameAccount(await readIdentity(selection.projectId, signal), owner), 'FORBIDDEN');
    };
    const record = journal.read();
    if (record && record.runId === null) {
      const runId = await recovery.lookupRun(record, signal);
      await assertOwner(record);
      if (runId !== null) this.#recordRun(runId);
    }
    const found = journal.read();
    if (!isOpenRun(found)) return this.getState();
    const finished = await recovery.verifyCleanup(found, signal);
    if (finished) {
      await assertOwner(found);
      signal.throwIfAborted();
      this.#finish(finished);
    }
    return this.getState();
  }

  #hooksOf(work: LiveWork): ResumeHooks {
    const assertLive = (run?: DiscoveryRunRef) => {
      const { projectId, runId } = this.#state;
      const isOwn = !run || (run.projectId === projectId && (runId === null || run.runId === runId));
      ensure(this.#isLive(work) && isOwn, 'VERSION_CONFLICT');
    };
    const mayMove = () =>
      this.#isLive(work) && !['STOPPING', 'RECOVERY_REQUIRED'].includes(this.#state.phase);
    return {
      registerStop: (run, stop) => {
        assertLive(run);
        this.#recordRun(run.runId);
        return work.registerStop(stop);
      },
      onWaiting: (given, answer, position) => {
        assertLive(position);
        const question = parseOrFail(DiscoveryQuestion, given, 'VERSION_CONFLICT');
        const isOpen = question.status === 'PENDING' && question.executionEpoch === position.executionEpoch;
        ensure(mayMove() && isOpen, 'VERSION_CONFLICT');
        work.answer = answer;
        this.#enter('WAITING_USER', { question });
        return () => {
          if (work.answer !== answer) return;
          work.answer = undefined;
          if (this.#state.phase === 'WAITING_USER') this.#enter('RUNNING');
        };
      },
      onAssetStage: () => {
        work.isExploring = false;
        if (mayMove()) this.#enter('FINALIZING');
      },
      onRunning: () => {
        assertLive();
        if (this.#state.phase === 'STARTING') this.#enter('RUNNING');
      },
    };
  }

  #recordRun(runId: string): void {
    if (this.#state.runId === runId) return;
    this.#options.journal.recordRun(runId);
    this.#state = { ...this.#state, runId };
  }

  #describeWaitingRecovery(): DiscoveryState['waitingRecovery'] {
    const record = this.#options.journal.read();
    const { projectId, runId } = this.#state;
    const isOwn =
      isOpenRun(record) &&
      record.runId === runId &&
      record.selection.projectId === projectId &&
      isSameAccount(this.#owner, record.owner);
    if (!isOwn || !record.waitingRecovery) return undefined;
    const { request, receipt, adopted } = record.waitingRecovery;
    const { idempotencyKey: _key, ...answer } = request.answer;
    return {
      choice: { ...answer, executionEpoch: request.executionEpoch, interactionRef: request.interactionRef },
      accepted: receipt
        ? {
            version: receipt.acceptedRunVersion,
            executionEpoch: receipt.executionEpoch,
            status: receipt.status,
          }
        : null,
      adopted,
    };
  }

  #begin(phase: DiscoveryState['phase'], isCancellation = false): LiveWork {
    this.#work = new LiveWork(isCancellation);
    this.#enter(phase);
    return this.#work;
  }

  #end(work: LiveWork): void {
    if (this.#work === work) this.#work = undefined;
    work.end();
  }

  #isLive(work: LiveWork): boolean {
    return this.#work === work && !work.signal.aborted;
  }

  #isAt(run: DiscoveryRunRef): boolean {
    const { projectId, runId } = this.#state;
    return projectId !== null && runId !== null && isSameRun({ projectId, runId }, run);
  }

  /** A phase says only what belongs to it; the run stays the same. */
  #enter(phase: DiscoveryState['phase'], fields: Partial<DiscoveryState> = {}): void {
    const { projectId, runId, previousConnection } = this.#state;
    this.#state = {
      ...idleDiscoveryState,
      projectId,
      runId,
      ...(previousConnection && { previousConnection }),
      ...fields,
      phase,
    };
  }
}
