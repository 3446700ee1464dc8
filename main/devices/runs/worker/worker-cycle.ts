/*
 * Takes one device through a single look for work: clear up after earlier runs, check for
 * obstacles, claim a job, run it, clear up again. Steps that find a hindrance hand back a
 * `WorkerCycleResult`, which ends the look early, while an abort or a failed check leaves by
 * throwing. The caller opens the outbox beforehand and closes it afterwards. The agent worker's
 * `refusal` is shared state, read after talks with the server, and it outranks other reasons for
 * stopping.
 */
import { join } from 'node:path';
import type { WorkerTask } from '../../../../shared/contracts/mobile-runs/mobile-run.ts';
import { WorkerBlockedReason } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import type { ExecutionCredential } from '../../../core/agent/agent-credential.ts';
import type { DesktopAuth } from '../../../core/auth/desktop-auth.ts';
import type { WorkerConsent } from '../../../core/consent/worker-consent.ts';
import { isServerIdle } from '../../sessions/is-server-idle.ts';
import type { LocalAttempt } from '../outbox/attempts.ts';
import { ClaimNote } from '../outbox/claim-note.ts';
import type { SqliteResultOutbox } from '../outbox/sqlite-result-outbox.ts';
import type { OutboxActivity } from '../outbox-summary/outbox-activity.ts';
import type { AgentWorker } from './agent-worker.ts';
import type { ClaimMemory } from './claim-memory.ts';
import type { ClaimedJob, ClaimReply } from './claimed-job.ts';
import { confirmForUser } from './confirm-revoked-cleanup.ts';
import { describeTask } from './describe-task.ts';
import { dropRetiredOutboxes } from './drop-retired-outboxes.ts';
import type { EmulatorAccess } from './find-emulator-obstacle.ts';
import { findObstacle } from './find-obstacle.ts';
import { type DeviceAccess, openDevice } from './open-device.ts';
import { prepareServer } from './prepare-server.ts';
import { settleAttempts } from './settle-attempts.ts';
import { blocked, type WorkerCycleResult, waitingFor } from './worker-cycle-result.ts';
import type { WorkerSelection } from './worker-selection.ts';

export type WorkerServices = DeviceAccess & {
  deviceBridge: EmulatorAccess['deviceBridge'];
  auth: Pick<DesktopAuth, 'createWorkerRunSummaryAccess' | 'createRevokedAttemptCleanupAccess'>;
  outboxFolder: string;
  outboxActivity: OutboxActivity;
  workerConsent: Pick<WorkerConsent, 'takeResumeArtifactUploads'>;
  /**
   * Comes from outside because a `WorkerCycle` serves one look only, while lost claims and
   * confirmed attempts must still be known at the next one.
   */
  claimMemory: ClaimMemory;
};

/** What one cycle may do, and for how long. */
type Grant = { credential: ExecutionCredential; selection: WorkerSelection; signal: AbortSignal };

/**
 * Called twice for a claimed job: first with `undefined`, then with what `describeTask` returned.
 */
export type OnClaim = (task: WorkerTask | undefined) => void;

/** One look for a run on a device, with the outbox of that device open. */
export class WorkerCycle {
  readonly #options: WorkerServices;
  readonly #grant: Grant;
  readonly #outbox: SqliteResultOutbox;
  readonly #claimNote: ClaimNote;
  readonly #noteAttempt: (attemptId: string, isActive: boolean) => void;
  readonly #device: ReturnType<typeof openDevice>;
  readonly #worker: AgentWorker;

  constructor(options: WorkerServices, grant: Grant, outbox: SqliteResultOutbox, fileName: string) {
    const { credential } = grant;
    const { outboxActivity } = options;
    this.#options = options;
    this.#grant = grant;
    this.#outbox = outbox;
    // Built from the same path as the outbox that `runWorkerCycle` opens, so the note and the
    // results belong to the same credential, platform and device.
    this.#claimNote = new ClaimNote(join(options.outboxFolder, fileName));
    this.#noteAttempt = (attemptId, isActive) =>
      outboxActivity.execution(credential, fileName, attemptId, isActive);
    this.#device = openDevice(options, {
      ...grant,
      outbox,
      claimNote: this.#claimNote,
      onEventTransfer: ({ attemptId, pendingEvents }) =>
        outboxActivity.transfer(credential, fileName, attemptId, pendingEvents),
      onEventRefusal: (attemptId) => outboxActivity.refuse(credential, fileName, attemptId),
    });
    this.#worker = this.#device.worker;
  }

  async run(onClaim: OnClaim): Promise<WorkerCycleResult> {
    const { credential, selection, signal } = this.#grant;
    // Its return value is ignored, so only a throw can stop the cycle. It is asked again right
    // before the claim, since consent may change during the awaited steps between.
    const assertConsent = () => this.#options.assertConsent(credential, selection);
    if (this.#options.workerConsent.takeResumeArtifactUploads()) {
      assertConsent();
      // Must come before `#clearUp`, whose delivery can then take up the resumed uploads in this
      // same cycle.
      this.#outbox.artifacts.resumeRetryable();
      await this.#dropRetiredOutboxes();
    }
    const hindrance = await this.#clearUp();
    if (hindrance) return hindrance;
    // `runWorkerCycle` turns this throw into `stopped`, because it finds the signal aborted.
    signal.throwIfAborted();
    const obstacle = await findObstacle({ ...this.#options, ...this.#grant, ...this.#device });
    if (obstacle) return obstacle;
    assertConsent();
    const reply = await this.#worker.claimNextJob();
    // The two plain strings are ruled out first, so `claimed` is read only from a real reply.
    if (reply === 'refused' || reply === 'unanswered' || !reply.claimed) return this.#explainNoRun(reply);
    return this.#carryOut(reply, onClaim);
  }

  async #dropRetiredOutboxes(): Promise<void> {
    const { credential, signal } = this.#grant;
    const { auth, automationServer, outboxActivity, outboxFolder } = this.#options;
    outboxActivity.agentId = credential.agentId;
    await dropRetiredOutboxes({
      folder: outboxFolder,
      current: credential,
      isEveryDeviceFree: () => isServerIdle(automationServer, signal),
      // Uses the agent of the retired outbox, not the current one, and goes past the memory that
      // `#confirmForUser` keeps.
      confirmCleanup: (agentId, attempt) => confirmForUser(auth, credential, { ...attempt, agentId }, signal),
    });
  }

  /** Frees the device of earlier runs and delivers their results. Returns what keeps it from the next run. */
  async #clearUp(): Promise<WorkerCycleResult | undefined> {
    // Goes before delivery because settling may enqueue records for interrupted runs. A hold isn't
    // returned at once, so finished results still go out while the device is in use; a refusal or
    // damaged results then take precedence over it.
    const hold = await this.#freeDevice();
    const delivery = await this.#worker.recoverPendingResults();
    const { refusal } = this.#worker;
    if (refusal) return blocked(refusal);
    if (delivery === 'damaged') return blocked('RESULT_RECOVERY_REQUIRED');
    if (hold) return hold;
    return delivery === 'waiting' ? waitingFor('RESULT_RECOVERY_REQUIRED') : undefined;
  }

  /**
   * Returns `undefined` when nothing is left to settle, otherwise the reason to wait or stop.
   */
  async #freeDevice(): Promise<WorkerCycleResult | undefined> {
    const { selection, signal } = this.#grant;
    const uncleaned = waitingFor('DEVICE_HAS_UNCLEANED_ATTEMPT');
    if (!this.#device.sessionStarts.areAnswered) return uncleaned;
    const noted = this.#claimNote.read();
    // A noted claim that the outbox doesn't know has no record there, so `settleAttempts` has to
    // write its end from the note.
    const lost = noted && !this.#outbox.knows(noted.attemptId) ? noted : undefined;
    // The usual case ends here, without preparing the automation server.
    if (!lost && this.#outbox.getUnconfirmedAttempts().length === 0) return undefined;
    const obstacle = await prepareServer(this.#options, selection.platform, signal);
    if (obstacle) return obstacle;
    // A failed sweep proves nothing about the device, so the attempts stay unsettled and the
    // worker waits.
    const use = await this.#device.sweep(signal).catch(() => undefined);
    if (!use) return uncleaned;
    // With a server of this process, everything settles at once. With an older one that lists its
    // sessions, attempts with steps settle at once too, but a lost claim waits until the uptime
    // reaches `firstSessionMs` for the platform.
    const isSettled = settleAttempts({
      outbox: this.#outbox,
      platform: selection.platform,
      lost,
      isServerNew: this.#options.currentEngine().hasOwnServer,
      isListed: use !== 'unlisted',
    });
    return isSettled ? undefined : uncleaned;
  }

  async #explainNoRun(
    reply: Exclude<ClaimReply, ClaimedJob> | 'refused' | 'unanswered',
  ): Promise<WorkerCycleResult> {
    const { selection, signal } = this.#grant;
    const { refusal } = this.#worker;
    if (refusal) return blocked(refusal);
    // Noted before the abort check, so that a claim cut off by a stop is remembered too: the
    // server may have given out the run.
    if (reply === 'unanswered') this.#options.claimMemory.noteLostClaim(selection);
    signal.throwIfAborted();
    if (reply === 'refused') return blocked();
    if (reply === 'unanswered') return waitingFor('SERVICE_UNAVAILABLE');
    if (reply.reason === 'NO_QUEUED_RUNS') {
      // The server waits for no run of this device any more.
      this.#claimNote.remove();
      return { status: 'idle' };
    }
    // A reason outside the schema leaves `data` undefined, which ends as `blocked` without a
    // `blockedReason`.
    const { data: reason } = WorkerBlockedReason.safeParse(reply.reason);
    const mayPass =
      reason === 'DEVICE_NOT_READY' ||
      (reason === 'DEVICE_HAS_UNCLEANED_ATTEMPT' && (await this.#mayBeFreed()));
    return mayPass ? waitingFor(reason) : blocked(reason);
  }

  /** Whether the server may yet give up a device that is free here. */
  async #mayBeFreed(): Promise<boolean> {
    if (this.#options.claimMemory.mayBeHeld(this.#grant.selection)) return true;
    // The server gives a device no run while it waits for the end of the one before.
    const latest = this.#outbox.getLatestAttempt();
    // True only for a fresh confirmation. The first look confirms and waits; if the server still
    // refuses at the next, the attempt is already remembered, this gives false and the worker is
    // blocked.
    return latest !== undefined && this.#confirmForUser(latest);
  }

  async #carryOut(attempt: ClaimedJob, onClaim: OnClaim): Promise<WorkerCycleResult> {
    const { credential, signal } = this.#grant;
    const { attemptId, projectId } = attempt;
    // Checked before anything is announced or run, so a job outside the credential's projects
    // never reaches the device.
    if (!credential.projectIds.includes(projectId)) throw new Error('CLAIM_PROJECT_SCOPE_MISMATCH');
    // Known at once, so that nobody stops a test who only wants to stop the polling.
    onClaim(undefined);
    onClaim(await describeTask(this.#options.auth, credential, attempt, signal));

    this.#noteAttempt(attemptId, true);
    // The activity is ended even if the run throws; the error then goes on to the caller.
    const summary = await this.#worker.runJob(attempt).finally(() => this.#noteAttempt(attemptId, false));
    // A refused agent can't be relied on to report the end itself, but the user may vouch only for
    // a cleanup that was confirmed.
    if (this.#worker.refusal && summary.sessionCleanupConfirmed) await this.#confirmForUser(attempt);

    const hindrance = signal.aborted ? { status: 'stopped' as const } : await this.#clearUp();
    // A hindrance overrides `completed` while the summary stays: damaged results after a finished
    // run give `blocked`, `RESULT_RECOVERY_REQUIRED` and the summary. Without one, the spread adds
    // nothing.
    return { status: 'completed', ...hindrance, summary };
  }

  /**
   * Tells the server in the user's name that a device is free, when the agent may not or isn't believed. Returns
   * whether that is new to the server.
   */
  async #confirmForUser(attempt: LocalAttempt): Promise<boolean> {
    const { credential, signal } = this.#grant;
    const { agentId } = credential;
    const { auth, claimMemory } = this.#options;
    if (claimMemory.confirmedForUser.has(attempt.attemptId)) return false;
    const isConfirmed = await confirmForUser(auth, credential, { ...attempt, agentId }, signal);
    // Only success is remembered, so a confirmation that failed can be tried again in a later
    // cycle.
    if (isConfirmed) claimMemory.confirmedForUser.add(attempt.attemptId);
    return isConfirmed;
  }
}
