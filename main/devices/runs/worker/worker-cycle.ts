import type { WorkerTask } from '../../../../shared/contracts/mobile-runs/mobile-run.ts';
import { WorkerBlockedReason } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import type { ExecutionCredential } from '../../../core/agent/agent-credential.ts';
import type { DesktopAuth } from '../../../core/auth/desktop-auth.ts';
import type { WorkerConsent } from '../../../core/consent/worker-consent.ts';
import type { AutomationEngine } from '../../engine/automation-engine.ts';
import type { SqliteResultOutbox } from '../outbox/sqlite-result-outbox.ts';
import type { OutboxActivity } from '../outbox-summary/outbox-activity.ts';
import type { AgentWorker } from './agent-worker.ts';
import type { ClaimedJob, ClaimReply } from './claimed-job.ts';
import { closeKilledAttempts } from './close-killed-attempts.ts';
import { confirmRevokedCleanup } from './confirm-revoked-cleanup.ts';
import { describeTask } from './describe-task.ts';
import { findObstacle } from './find-obstacle.ts';
import { type DeviceAccess, openDevice } from './open-device.ts';
import { blocked, type WorkerCycleResult } from './worker-cycle-result.ts';
import type { WorkerSelection } from './worker-selection.ts';

export type WorkerServices = DeviceAccess & {
  auth: Pick<DesktopAuth, 'createWorkerRunSummaryAccess' | 'createRevokedAttemptCleanupAccess'>;
  outboxActivity: OutboxActivity;
  workerConsent: Pick<WorkerConsent, 'takeResumeArtifactUploads'>;
  currentEngine: () => Pick<AutomationEngine, 'hasOwnServer'>;
};

/** What one cycle may do, and for how long. */
type Grant = { credential: ExecutionCredential; selection: WorkerSelection; signal: AbortSignal };

export type OnClaim = (task: WorkerTask | undefined) => void;

/** One look for a run on a device, with the outbox of that device open. */
export class WorkerCycle {
  readonly #options: WorkerServices;
  readonly #grant: Grant;
  readonly #outbox: SqliteResultOutbox;
  readonly #noteAttempt: (attemptId: string, isActive: boolean) => void;
  readonly #device: ReturnType<typeof openDevice>;
  readonly #worker: AgentWorker;

  constructor(options: WorkerServices, grant: Grant, outbox: SqliteResultOutbox, fileName: string) {
    const { credential } = grant;
    const { outboxActivity } = options;
    this.#options = options;
    this.#grant = grant;
    this.#outbox = outbox;
    this.#noteAttempt = (attemptId, isActive) =>
      outboxActivity.execution(credential, fileName, attemptId, isActive);
    this.#device = openDevice(options, {
      ...grant,
      outbox,
      onEventTransfer: ({ attemptId, pendingEvents }) =>
        outboxActivity.transfer(credential, fileName, attemptId, pendingEvents),
    });
    this.#worker = this.#device.worker;
  }

  async run(onClaim: OnClaim): Promise<WorkerCycleResult> {
    const { credential, selection, signal } = this.#grant;
    const assertConsent = () => this.#options.assertConsent(credential, selection);
    if (this.#options.workerConsent.takeResumeArtifactUploads()) {
      assertConsent();
      this.#outbox.artifacts.resumeRetryable();
    }
    const couldAskServer = await closeKilledAttempts({
      outbox: this.#outbox,
      sweep: () => this.#device.sweep(signal),
      isServerNew: this.#options.currentEngine().hasOwnServer,
    });
    if (!(await this.#worker.recoverPendingResults())) {
      const reason = couldAskServer ? 'RESULT_RECOVERY_REQUIRED' : 'APPIUM_UNAVAILABLE';
      return blocked(this.#worker.refusal ?? reason);
    }
    signal.throwIfAborted();
    const obstacle = await findObstacle({ ...this.#options, ...this.#grant, ...this.#device });
    if (obstacle) return blocked(obstacle);
    assertConsent();
    const reply = await this.#worker.claimNextJob();
    return reply?.claimed ? this.#carryOut(reply, onClaim) : this.#explainNoRun(reply);
  }

  #explainNoRun(reply: Exclude<ClaimReply, ClaimedJob> | undefined): WorkerCycleResult {
    const { refusal } = this.#worker;
    if (refusal) return blocked(refusal);
    this.#grant.signal.throwIfAborted();
    if (reply?.reason === 'NO_QUEUED_RUNS') return { status: 'idle' };
    return blocked(WorkerBlockedReason.safeParse(reply?.reason).data);
  }

  async #carryOut(attempt: ClaimedJob, onClaim: OnClaim): Promise<WorkerCycleResult> {
    const { credential, signal } = this.#grant;
    const { attemptId, projectId } = attempt;
    if (!credential.projectIds.includes(projectId)) throw new Error('CLAIM_PROJECT_SCOPE_MISMATCH');
    onClaim(await describeTask(this.#options.auth, credential, attempt, signal));

    this.#noteAttempt(attemptId, true);
    const summary = await this.#worker.runJob(attempt).finally(() => this.#noteAttempt(attemptId, false));
    if (this.#worker.refusal && summary.sessionCleanupConfirmed) await this.#confirmForUser(attempt);

    const isClear = await this.#worker.recoverPendingResults();
    if (!isClear) return { ...blocked(this.#worker.refusal ?? 'RESULT_RECOVERY_REQUIRED'), summary };
    return { status: signal.aborted ? 'stopped' : 'completed', summary };
  }

  /** A refused agent cannot report the device as free, but its user can. If that fails too, the device stays taken. */
  async #confirmForUser({ attemptId, projectId, runId, fencingToken }: ClaimedJob): Promise<void> {
    const { credential, signal } = this.#grant;
    const { agentId } = credential;
    const cleanup = { agentId, projectId, runId, fencingToken, sessionCleanupConfirmed: true } as const;
    const { auth } = this.#options;
    await confirmRevokedCleanup(auth, credential, [attemptId, cleanup], signal).catch(() => false);
  }
}
