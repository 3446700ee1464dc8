import type { z } from 'zod';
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
import { DiscoveryState } from '../../../shared/contracts/discovery/discovery-state.ts';
import { Language } from '../../../shared/contracts/primitives.ts';
import { RequestLog } from '../../core/diagnostics/request-log.ts';
import { isSameAccount, type LocalIdentity } from '../../core/session/local-identity.ts';
import { isOpenRun, type OpenRunRecord } from '../journals/owner-record.ts';
import { coded, ensure, parseOrFail } from '../run/ensure.ts';
import type { ResumeHooks } from '../run/run-hooks.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import type { Launched, LaunchOptions } from '../start/launch-discovery.ts';
import { CurrentRun } from './current-run.ts';
import { describeWaitingRecovery } from './describe-waiting-recovery.ts';
import type { DiscoveryRecovery } from './discovery-recovery.ts';
import { Reconciliation, type ReconciliationOptions } from './reconciliation.ts';
import type { RunWork } from './run-work.ts';

type DiscoveryControllerOptions = ReconciliationOptions & {
  recovery: DiscoveryRecovery;
  /** Whether something else on this computer holds a device. */
  isExternallyBusy: () => boolean;
  launch: (options: LaunchOptions) => Promise<Launched>;
};

/** Explores one app at a time: decides what may begin, and what becomes of a run that an earlier launch has left. */
export class DiscoveryController {
  readonly #options: DiscoveryControllerOptions;
  readonly #run: CurrentRun;
  readonly #reconciliation: Reconciliation;
  #log = new RequestLog();
  #isRestored = false;
  #owner: LocalIdentity | null = null;

  constructor(options: DiscoveryControllerOptions) {
    this.#options = options;
    this.#run = new CurrentRun(options.journal);
    this.#reconciliation = new Reconciliation(this.#run, options);
  }

  /** Whether a run or its recovery is under way, or the service is being asked how a left run has ended. */
  isBusy(): boolean {
    this.#restore();
    return this.#run.work !== undefined || this.#reconciliation.isUnderWay;
  }

  /** Whether nobody else may have a device. A run that only waits for the service has left its own. */
  usesDevice(): boolean {
    return this.isBusy() && !this.#run.state.awaitsService;
  }

  /** Who owns the run that a crash left behind. */
  getRecoveryOwner(): LocalIdentity | null {
    this.#restore();
    return this.#owner && { ...this.#owner };
  }

  getState(): DiscoveryState {
    this.#restore();
    const diagnostics = this.#log.snapshot();
    const waitingRecovery = this.#run.state.phase === 'RECOVERY_REQUIRED' && this.#describeWaitingRecovery();
    return DiscoveryState.parse({
      ...this.#run.state,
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
      ensure(!this.isBusy(), 'VERSION_CONFLICT');
      // Names the device, so that its user learns what stands in the way.
      if (this.#options.isExternallyBusy())
        throw new DiscoveryContractError('VERSION_CONFLICT', ['deviceId']);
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
    return this.#resume(DiscoveryResumeRequest, given, 'FINALIZING', (record, request, signal, hooks) => {
      hooks.onAssetStage();
      return resumeAssets(record, request, signal, hooks);
    });
  }

  async cancel(run: DiscoveryRunRef, given: CancelIntent, locale: Language = 'ko'): Promise<DiscoveryState> {
    this.#restore();
    return this.#log.run('STOP', async () => {
      const intent = parseOrFail(CancelIntent, given);
      if (this.#run.work) return this.#stop(this.#run.work, run, intent);
      // It has ended by itself just before.
      if (this.#run.state.phase === 'FINISHED' && this.#run.is(run)) return this.getState();
      this.#assertRecoverable(run);
      const { cancel } = this.#options.recovery;
      const work = this.#run.begin('STOPPING', true);
      await this.#run.conclude(
        work,
        this.#recover(run, (record) => cancel(record, intent, locale, work.signal)),
      );
      const { phase, errorCode } = this.#run.state;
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
      const submit = this.#run.work?.answer;
      const isOpen = this.#run.is(run) && this.#run.state.question?.interactionRef === interactionRef;
      ensure(isOpen && submit !== undefined, 'VERSION_CONFLICT');
      await submit(answer);
      return this.getState();
    });
  }

  async reconcileRecovery(): Promise<DiscoveryState> {
    this.#restore();
    if (this.#reconciliation.isUnderWay || this.#isLeftBehind()) await this.#reconciliation.reconcile();
    return this.getState();
  }

  /** Gives up what runs, and leaves it for recovery. */
  invalidate(): void {
    this.#log.clear();
    this.#reconciliation.abort();
    if (!this.#run.work) return;
    this.#run.work.abort();
    this.#run.enter('RECOVERY_REQUIRED', { errorCode: 'ACTION_UNKNOWN' });
  }

  /** Forgets a journal that can't be read. A readable one is kept, as its run may still have to be ended. */
  renew(): void {
    if (this.isBusy()) return;
    this.#options.journal.renew();
    this.#isRestored = false;
    this.#owner = null;
    this.#run.replace();
  }

  /** Looks for a left run at the first question about one. */
  #restore(): void {
    if (this.#isRestored) return;
    this.#isRestored = true;
    try {
      this.#owner = this.#run.restore();
    } catch {
      this.#run.enter('RECOVERY_REQUIRED', { errorCode: 'STORAGE_FAILED' });
    }
  }

  async #start(input: Pick<LaunchOptions, 'selection' | 'intent' | 'locale'>): Promise<DiscoveryState> {
    const { journal, readIdentity, launch } = this.#options;
    const { selection, intent } = input;
    const { projectId } = selection;
    this.#run.replace({ projectId });
    const work = this.#run.begin('STARTING');
    try {
      const identity = await readIdentity(projectId, work.signal);
      journal.retry();
      journal.begin(identity, selection, intent.idempotencyKey);
      this.#owner = { ...identity };
      const { reservation, completion } = await launch({
        ...input,
        signal: work.signal,
        hooks: this.#run.hooksOf(work),
        beforeReservation: () => {
          ensure(this.#run.isLive(work), 'VERSION_CONFLICT');
          journal.markRequested();
        },
      });
      this.#run.recordId(reservation.run.runId);
      if (!completion) {
        // The run was made by another start, which still drives it or has lost it.
        this.#run.end(work);
        this.#run.enter('RECOVERY_REQUIRED', { errorCode: 'ACTION_UNKNOWN' });
        return this.getState();
      }
      if (this.#run.isLive(work) && this.#run.state.phase === 'STARTING') this.#run.enter('RUNNING');
      void this.#run.conclude(work, completion, 'INTERNAL_ERROR');
      return this.getState();
    } catch (error) {
      this.#run.end(work);
      throw this.#giveUpStart(coded(error));
    }
  }

  /** A start for which the service was never asked leaves nothing behind; any other may have made a run. */
  #giveUpStart(failure: ReturnType<typeof coded>): Error {
    const { journal } = this.#options;
    try {
      if (journal.read()?.reservationState === 'PREPARING') {
        journal.abandonPreparation();
        this.#run.replace();
        this.#owner = null;
        return failure;
      }
    } catch (error) {
      failure = coded(error);
    }
    this.#run.enter('RECOVERY_REQUIRED', { errorCode: failure.code });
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
      const work = this.#run.begin(phase);
      const resumed = this.#recover(request, (record) =>
        resume(record, request, work.signal, this.#run.hooksOf(work)),
      );
      void this.#run.conclude(work, resumed);
      return this.getState();
    });
  }

  /** Works on the run that the journal holds, once nobody else looks at it. */
  async #recover(
    run: DiscoveryRunRef,
    operation: (record: OpenRunRecord) => Promise<SessionOutcome>,
  ): Promise<SessionOutcome> {
    const { work } = this.#run;
    await this.#reconciliation.giveWay();
    work?.signal.throwIfAborted();
    const record = this.#options.journal.read();
    ensure(isOpenRun(record) && record.runId === run.runId, 'VERSION_CONFLICT');
    const outcome = await operation(record);
    // The outcome of a recovery that was given up does not count; the service is asked later how the run ended.
    work?.signal.throwIfAborted();
    return outcome;
  }

  /** Whether the run of an earlier launch waits for somebody to do something about it. */
  #isLeftBehind(): boolean {
    return this.#run.isRecoverable && !this.#run.work && this.#run.state.phase === 'RECOVERY_REQUIRED';
  }

  #assertRecoverable(run: DiscoveryRunRef): void {
    ensure(this.#isLeftBehind(), 'VERSION_CONFLICT');
    ensure(this.#run.is(run), 'FORBIDDEN');
  }

  async #stop(work: RunWork, run: DiscoveryRunRef, intent: CancelIntent): Promise<DiscoveryState> {
    ensure(this.#run.is(run), 'VERSION_CONFLICT');
    // A run that was given up ends by itself.
    ensure(!work.signal.aborted && !work.isCancellation, 'VERSION_CONFLICT');
    // Results that are to be kept are simply finished once they are being made.
    const isOnItsWay = () => intent.preserveResults && !work.isExploring;
    if (isOnItsWay()) return this.getState();
    const { awaitsService } = this.#run.state;
    this.#run.enter('STOPPING', { ...(awaitsService && { awaitsService }) });
    const stop = await work.whenStoppable();
    if (stop && isOnItsWay()) {
      // The exploration has ended by itself meanwhile.
      this.#run.enter('FINALIZING');
      return this.getState();
    }
    await stop?.(intent);
    await work.whenEnded;
    return this.getState();
  }

  #describeWaitingRecovery(): DiscoveryState['waitingRecovery'] {
    const { journal } = this.#options;
    // Without a run nothing relies on what was read before, so a fault may be over.
    if (!this.#run.work) journal.retry();
    const record = journal.read();
    const isOwn =
      isOpenRun(record) &&
      this.#run.is({ projectId: record.selection.projectId, runId: record.runId }) &&
      isSameAccount(this.#owner, record.owner);
    return isOwn && record.waitingRecovery ? describeWaitingRecovery(record.waitingRecovery) : undefined;
  }
}
