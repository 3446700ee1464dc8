import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { WebRunStartRequest, type WebRunState } from '../../../shared/contracts/web-runs/web-run-state.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import type { StopOptions } from '../../core/agent/agent-executions.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { LocalIdentity } from '../../core/session/local-identity.ts';
import { type CloseRunOptions, closeRun } from './close-run.ts';
import { describeState, type ObservedRun } from './describe-state.ts';
import { forgetRuns } from './forget-runs.ts';
import { LaterRecovery } from './later-recovery.ts';
import { LocalWebRun, type LocalWebRunOptions } from './local-web-run.ts';
import { replayOutboxes } from './replay-outboxes.ts';
import { startFailureCode } from './start-failure.ts';
import type { WithAgent } from './web-run-user-control.ts';

export type WebRunControllerOptions = LocalWebRunOptions & {
  cleanup: CloseRunOptions['cleanup'];
  /** Makes this computer an agent of the project. */
  ensureProject: (projectId: string) => Promise<void>;
  withAgent: WithAgent;
  /** Names the present login; another one follows each time the user signs in. */
  login: () => string | null;
};

type Running = { run: LocalWebRun; projectId: string; ended: Promise<void> };

const patienceMs = 15_000;

/** Owns this computer's web runs, one at a time, and cleans up after them, those of an earlier process included. */
export class WebRunController {
  readonly #options: WebRunControllerOptions;
  readonly #later: LaterRecovery;
  #running: Running | null = null;
  #recovering: Promise<void> | null = null;
  #replayStop: AbortController | null = null;
  #observedRun: ObservedRun | null = null;
  #projectId: string | null = null;
  #isShutDown = false;
  /** A run only begins with an empty journal, so from the first start on the journal's run is this process's own. */
  #hasStarted = false;
  #status: WebRunState['status'] = 'IDLE';
  #errorCode: string | null = null;

  constructor(options: WebRunControllerOptions) {
    this.#options = options;
    this.#later = new LaterRecovery(() => this.recover(), options.login);
  }

  get isRunning(): boolean {
    return this.#running !== null;
  }

  /** Without an identity it names no run; `sessionBinding` tells what only an earlier login could deliver. */
  state(identity?: LocalIdentity, sessionBinding?: string | null): WebRunState {
    const present = {
      isRunning: this.isRunning,
      status: this.#status,
      errorCode: this.#errorCode,
      observedRun: this.#observedRun,
    };
    return describeState(this.#options.journal, present, identity, sessionBinding);
  }

  /** Logins and allowed addresses stay as they are while a run may rely on them. */
  canManageLocalSettings(): boolean {
    if (this.#isShutDown || this.#running || this.#recovering) return false;
    const { status, cleanupConfirmed } = this.state();
    return status === 'IDLE' && cleanupConfirmed;
  }

  /** Chooses the project whose runs may go on. */
  selectProject(projectId: string | null): void {
    this.#projectId = projectId;
    if (this.#running && this.#running.projectId !== projectId) this.#end('ACCESS_REVOKED').catch(() => {});
  }

  /** Completes once the browser is on its way, or with the reason why it is not. */
  async start(request: WebRunStartRequest): Promise<WebRunState> {
    const wanted = WebRunStartRequest.parse(request);
    const { projectId } = wanted;
    if (this.#isShutDown || this.#running || this.#recovering || this.#options.journal.current()) {
      throw new LocalWebBoundaryError('LOCAL_TARGET_BUSY');
    }
    if (this.#projectId !== projectId) throw new LocalWebBoundaryError('ACCESS_REVOKED');
    this.#hasStarted = true;
    this.#observedRun = null;
    this.#status = 'PREPARING';
    this.#errorCode = null;

    const launched = Promise.withResolvers<void>();
    const run = new LocalWebRun(this.#options, wanted, {
      isSelected: () => this.#projectId === projectId,
      onCreated: (created) => {
        this.#observedRun = created;
      },
      onRunning: () => {
        this.#status = 'RUNNING';
        launched.resolve();
      },
      onRefused: (refusedOrigin) => {
        if (this.#observedRun) this.#observedRun = { ...this.#observedRun, refusedOrigin };
      },
    });
    const ended = this.#work(run, projectId).finally(() => {
      this.#running = null;
      this.#status = this.#isClosed() ? 'IDLE' : 'RECOVERY_REQUIRED';
      this.#planRecovery();
    });
    this.#running = { run, projectId, ended };
    await Promise.race([launched.promise, ended]);
    return this.state(run.identity);
  }

  /** With `shutdown`, no run begins any more. */
  async stop({ shutdown = false }: StopOptions = {}): Promise<void> {
    if (shutdown) this.#isShutDown = true;
    this.#later.end();
    await this.#end('CANCELLED');
  }

  /** Cleans up what is left of a run, and brings its events to the service. A running one does so by itself. */
  async recover(): Promise<void> {
    if (this.#running) return;
    this.#recovering ??= this.#recover().finally(() => {
      this.#recovering = null;
      if (this.#isClosed() && !this.#running) this.#status = 'IDLE';
      this.#planRecovery();
    });
    await this.#recovering;
  }

  /** Removes all that is kept of runs on this computer. */
  async forget(): Promise<void> {
    if (this.#running || this.#recovering) throw new LocalWebBoundaryError('LOCAL_TARGET_BUSY');
    await forgetRuns(this.#options.journal, this.#options);
  }

  async #end(code: 'CANCELLED' | 'ACCESS_REVOKED'): Promise<void> {
    const running = this.#running;
    this.#replayStop?.abort();
    if (running) {
      this.#status = 'STOPPING';
      running.run.stop(code);
    }
    const runId = this.#options.journal.current()?.runId;
    if (!running) return this.recover();
    if (runId) running.run.cancelAtService(runId);
    await raceAbort(timeLimit(patienceMs), () => running.ended).catch(() => {});
  }

  async #work(run: LocalWebRun, projectId: string): Promise<void> {
    const { ensureProject, withAgent } = this.#options;
    try {
      await ensureProject(projectId);
      await withAgent(async (credential, signal) => {
        this.#errorCode = await run.carryOut(credential, signal);
        await this.#cleanUp(credential, signal);
      }, run.stopSignal);
    } catch (error) {
      this.#errorCode = run.stopCode ?? startFailureCode(error);
    }
  }

  async #cleanUp(credential: ExecutionCredential, signal: AbortSignal): Promise<void> {
    try {
      await this.#closeRun();
    } catch {
      this.#errorCode ??= 'CLEANUP_UNCONFIRMED';
      return;
    }
    await this.#replay((budget) => replayOutboxes(this.#options, credential, joinSignals(budget, signal)));
  }

  async #recover(): Promise<void> {
    try {
      await this.#closeRun();
    } catch {
      this.#errorCode = 'CLEANUP_UNCONFIRMED';
    }
    await this.#replay((budget) =>
      this.#options.withAgent(
        (credential, signal) => replayOutboxes(this.#options, credential, joinSignals(budget, signal)),
        budget,
      ),
    );
  }

  async #closeRun(): Promise<void> {
    await closeRun({ ...this.#options, isAbandoned: !this.#hasStarted });
    if (this.#errorCode === 'CLEANUP_UNCONFIRMED') this.#errorCode = null;
  }

  async #replay(deliver: (budget: AbortSignal) => Promise<{ hasDelivered: boolean }>): Promise<void> {
    const { journal } = this.#options;
    if (this.#isShutDown) return;
    const stop = new AbortController();
    this.#replayStop = stop;
    try {
      if (journal.outboxes().length === 0) return;
      const { hasDelivered } = await deliver(joinSignals(stop.signal, timeLimit(patienceMs)));
      const isDone = hasDelivered && journal.outboxes().length === 0;
      if (isDone && this.#errorCode === 'EVENT_DELIVERY_FAILED') this.#errorCode = null;
    } catch {
      this.#errorCode = 'EVENT_DELIVERY_FAILED';
    } finally {
      if (this.#replayStop === stop) this.#replayStop = null;
    }
  }

  /** No run may begin before the last one is closed, and a service that was away comes back. */
  #planRecovery(): void {
    if (this.#isClosed() || this.#isShutDown) this.#later.end();
    else this.#later.plan();
  }

  #isClosed(): boolean {
    return this.state().cleanupConfirmed;
  }
}
