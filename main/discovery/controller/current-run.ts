/*
 * Keeps the state that pages are shown for one run, together with the `RunWork` that may move it.
 * `begin` installs a work, the hooks from `hooksOf` change the phase while that work is live, and
 * `conclude` turns its result into FINISHED or RECOVERY_REQUIRED and then ends it. A phase change
 * builds the state anew from the idle one, so only the run's identity and former connection carry
 * over. The journal is written before the state that depends on it, so a failed write is never
 * shown as done.
 */
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { type DiscoveryRunRef, isSameRun } from '../../../shared/contracts/discovery/discovery-requests.ts';
import {
  DiscoveryQuestion,
  type DiscoveryState,
  idleDiscoveryState,
} from '../../../shared/contracts/discovery/discovery-state.ts';
import type { LocalIdentity } from '../../core/session/local-identity.ts';
import type { DiscoveryOwnerJournal } from '../journals/owner-journal.ts';
import { coded, ensure, parseOrFail } from '../run/ensure.ts';
import type { ResumeHooks } from '../run/run-hooks.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import { RunWork } from './run-work.ts';

export type FinishedRun = Pick<DiscoveryState, 'outcome' | 'errorCode'>;

/**
 * The run that pages are shown, and the one piece of work on it that may be under way. What replaced work still reports
 * about the run no longer counts.
 */
export class CurrentRun {
  readonly #journal: DiscoveryOwnerJournal;
  #state: DiscoveryState = idleDiscoveryState;
  #work: RunWork | undefined;
  /** Whether the run of the journal can be taken up, cancelled or found ended. */
  isRecoverable = false;

  constructor(journal: DiscoveryOwnerJournal) {
    this.#journal = journal;
  }

  get state(): DiscoveryState {
    return this.#state;
  }

  get work(): RunWork | undefined {
    return this.#work;
  }

  /** Takes up what the last launch of the application has left; returns whose run it is. */
  restore(): LocalIdentity | null {
    const record = this.#journal.read();
    if (record?.cleanupConfirmed) this.#journal.retryCleanup();
    if (record?.reservationState === 'PREPARING') this.#journal.abandonPreparation();
    // Tests the record as it was read above, so one that was PREPARING still returns null here
    // after being abandoned.
    if (!record || record.cleanupConfirmed || record.reservationState !== 'REQUESTED') return null;
    const { projectId, packageSnapshot, deviceKeySnapshot } = record.selection;
    // `runId` may still be null, if the launch ended between the request and its answer.
    // `Reconciliation` looks it up then.
    this.replace({
      phase: 'RECOVERY_REQUIRED',
      projectId,
      runId: record.runId,
      errorCode: 'ACTION_UNKNOWN',
      previousConnection: { projectId, packageSnapshot, deviceKeySnapshot },
    });
    // Has to follow `replace`, which clears the flag.
    this.isRecoverable = true;
    return record.owner;
  }

  /** Shows another run, or none. */
  replace(fields: Partial<DiscoveryState> = {}): void {
    this.isRecoverable = false;
    this.#state = { ...idleDiscoveryState, ...fields };
  }

  /** Moves the same run to another phase, and drops the fields of the phase before. */
  enter(phase: DiscoveryState['phase'], fields: Partial<DiscoveryState> = {}): void {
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

  is(run: DiscoveryRunRef): boolean {
    const { projectId, runId } = this.#state;
    return projectId !== null && runId !== null && isSameRun({ projectId, runId }, run);
  }

  begin(phase: DiscoveryState['phase'], isCancellation = false): RunWork {
    this.#work = new RunWork(isCancellation);
    this.enter(phase);
    return this.#work;
  }

  /**
   * A replaced work may end late, and must not clear its successor. Its own `end` is still called,
   * to wake those who await `whenEnded`.
   */
  end(work: RunWork): void {
    if (this.#work === work) this.#work = undefined;
    work.end();
  }

  isLive(work: RunWork): boolean {
    return this.#work === work && !work.signal.aborted;
  }

  recordId(runId: string): void {
    if (this.#state.runId === runId) return;
    this.#journal.recordRun(runId);
    this.#state = { ...this.#state, runId };
  }

  /** Notes how the work under way has ended. The run is finished only if nothing is left on the device. */
  async conclude(
    work: RunWork,
    result: Promise<SessionOutcome>,
    fallback: DiscoveryErrorCode = 'ACTION_UNKNOWN',
  ): Promise<void> {
    try {
      const { outcome, cleanupConfirmed, errorCode } = await result;
      // Throws into the catch below, so an outcome without confirmed cleanup leads to
      // RECOVERY_REQUIRED. A failing journal in `finish` takes the same path.
      ensure(cleanupConfirmed, errorCode ?? 'ACTION_UNKNOWN');
      this.finish({ outcome, errorCode });
    } catch (error) {
      this.isRecoverable = true;
      this.enter('RECOVERY_REQUIRED', { errorCode: coded(error, fallback).code });
    } finally {
      // Comes after the phase is set, because a stop that awaits `whenEnded` reads the state right
      // afterwards.
      this.end(work);
    }
  }

  finish(run: FinishedRun): void {
    const { runId } = this.#state;
    ensure(runId !== null, 'VERSION_CONFLICT');
    this.#journal.confirmCleanup(runId);
    this.isRecoverable = false;
    this.enter('FINISHED', { ...run, cleanupConfirmed: true });
  }

  hooksOf(work: RunWork): ResumeHooks {
    const assertLive = (run?: DiscoveryRunRef) => {
      const { projectId, runId } = this.#state;
      // Until the run id is known, any run of the project passes: with `runId` null, both r1 and
      // r2 do. Once r1 is recorded, r2 is refused.
      const isOwn = !run || (run.projectId === projectId && (runId === null || run.runId === runId));
      ensure(this.isLive(work) && isOwn, 'VERSION_CONFLICT');
    };
    const endingPhase = () => (this.#state.phase === 'STOPPING' ? 'STOPPING' : 'FINALIZING');
    // Keeps a late question from pulling a run that is being stopped back to WAITING_USER.
    const mayMove = () => this.isLive(work) && !['STOPPING', 'RECOVERY_REQUIRED'].includes(this.#state.phase);
    return {
      registerStop: (run, stop) => {
        assertLive(run);
        this.recordId(run.runId);
        return work.registerStop(stop);
      },
      onWaiting: (given, answer, position) => {
        assertLive(position);
        const question = parseOrFail(DiscoveryQuestion, given, 'VERSION_CONFLICT');
        // A question from epoch 3 is refused when the position is already at epoch 4.
        const isOpen = question.status === 'PENDING' && question.executionEpoch === position.executionEpoch;
        ensure(mayMove() && isOpen, 'VERSION_CONFLICT');
        work.answer = answer;
        this.enter('WAITING_USER', { question });
        return () => {
          // By now a newer question may have set its own answer, which must stay.
          if (work.answer !== answer) return;
          work.answer = undefined;
          if (this.#state.phase === 'WAITING_USER') this.enter('RUNNING');
        };
      },
      onUnanswered: () => {
        // `awaitsService` tells the controller that the device is free, although the work goes on.
        if (this.isLive(work)) this.enter(endingPhase(), { awaitsService: true });
      },
      onAssetStage: () => {
        // Set even for work that is no longer live. A stop that preserves results reads it to let
        // the results be finished.
        work.isExploring = false;
        if (this.isLive(work)) this.enter(endingPhase());
      },
      onRunning: () => {
        assertLive();
        // Leaves other phases alone, so a stop asked for during the start stays STOPPING.
        if (this.#state.phase === 'STARTING') this.enter('RUNNING');
      },
    };
  }
}
