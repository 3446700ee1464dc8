import { type ChildProcess, spawn } from 'node:child_process';
import {
  type LocalWebBoundaryCode,
  LocalWebBoundaryError,
} from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { browserEnvironment } from './browser-launch.ts';
import type { BrowserLaunchRequest } from './browser-launch-request.ts';
import type { BrowserWorkerBinding } from './browser-worker-binding.ts';
import { type HostMessage, WorkerMessage } from './browser-worker-messages.ts';
import { AuthorityBudget, BrowserWorkerPlan } from './browser-worker-plan.ts';
import { confirmWorkerClosed } from './confirm-worker-closed.ts';
import { isSameProcess, type OwnedProcessIdentity } from './owned-process-identity.ts';
import { captureOwnedProcess, runOwnerArgument } from './process-ownership.ts';
import { assertConfirmed, cleanupUnconfirmed } from './processes/cleanup-unconfirmed.ts';
import { browserMs } from './processes/time-limits.ts';
import { readWorkerReceipt } from './worker-plan-files.ts';
import type { EndReason } from './worker-records.ts';

export type LaunchedBrowser = { endpoint: string; owner: OwnedProcessIdentity };

/** The browser of one run, with the process that guards it. */
export type BrowserWorkerHandle = {
  ready: Promise<LaunchedBrowser>;
  /** Settles once nothing of the run is left running, and fails when that cannot be proven. */
  close(): Promise<void>;
  /** Fires when the run's time is over, with the reason as a `LocalWebBoundaryError`. */
  signal: AbortSignal;
  expiryReason(): EndReason;
};

/** Starts the process that launches a run's browser and guards it, also against the end of this one. */
export function startBrowserWorker(
  binding: BrowserWorkerBinding,
  launch: BrowserLaunchRequest,
  signal: AbortSignal,
): BrowserWorkerHandle {
  return new BrowserWorkerHost(binding, launch, signal);
}

class BrowserWorkerHost implements BrowserWorkerHandle {
  readonly #binding: BrowserWorkerBinding;
  readonly #launch: BrowserLaunchRequest;
  readonly #runSignal: AbortSignal;
  readonly #ready = Promise.withResolvers<LaunchedBrowser>();
  readonly #exited = Promise.withResolvers<void>();
  readonly #expired = new AbortController();
  readonly #child: ChildProcess;
  readonly #readyTimer: NodeJS.Timeout;
  /** The handshake adds to it. */
  #plan: BrowserWorkerPlan;
  #stage: 'HELLO' | 'REGISTERED' | 'READY' = 'HELLO';
  #expiryReason: EndReason = null;
  #closing: Promise<void> | null = null;

  constructor(binding: BrowserWorkerBinding, launch: BrowserLaunchRequest, runSignal: AbortSignal) {
    this.#binding = binding;
    this.#launch = launch;
    this.#runSignal = runSignal;
    this.#plan = BrowserWorkerPlan.parse(binding.plan);
    // Somebody may close the worker without asking for the browser, so a failure must not count as unhandled.
    this.#ready.promise.catch(() => {});
    this.#child = spawnWorker(binding.entry, this.#plan.nonce);
    this.#readyTimer = setTimeout(() => this.#fail(), browserMs);
    this.#watchChild();
    runSignal.addEventListener('abort', this.#closeQuietly, { once: true });
    if (runSignal.aborted) this.#closeQuietly();
  }

  get ready(): Promise<LaunchedBrowser> {
    return this.#ready.promise;
  }

  get signal(): AbortSignal {
    return this.#expired.signal;
  }

  expiryReason(): EndReason {
    return this.#expiryReason;
  }

  close(): Promise<void> {
    this.#closing ??= this.#close();
    return this.#closing;
  }

  readonly #closeQuietly = () => {
    this.close().catch(() => {});
  };

  async #close(): Promise<void> {
    clearTimeout(this.#readyTimer);
    this.#runSignal.removeEventListener('abort', this.#closeQuietly);
    this.#refuse('EXECUTION_ENDED');
    this.#send({ type: 'CLOSE' });
    await raceAbort(timeLimit(browserMs), () => this.#exited.promise).catch((error) => {
      throw cleanupUnconfirmed(error);
    });
    const { endReason } = await confirmWorkerClosed(this.#plan);
    this.#expiryReason ??= endReason;
  }

  #watchChild(): void {
    this.#child.on('exit', () => {
      clearTimeout(this.#readyTimer);
      this.#exited.resolve();
      this.#refuse('BROWSER_UNAVAILABLE');
    });
    this.#child.on('error', () => {
      // Without a process id the worker never ran.
      if (this.#child.pid === undefined) this.#exited.resolve();
      this.#fail();
    });
    this.#child.on('disconnect', () => this.#fail());
    this.#child.on('message', (message) => {
      this.#receive(message).catch(() => this.#fail());
    });
  }

  async #receive(raw: unknown): Promise<void> {
    const message = WorkerMessage.parse(raw);
    if (message.type === 'ENDED' || message.type === 'FAILED') return this.#refuse('BROWSER_UNAVAILABLE');
    if (message.type === 'AUTHORITY_EXPIRED') {
      this.#expiryReason = message.reason;
      return this.#expired.abort(new LocalWebBoundaryError(message.reason));
    }
    if (this.#closing) return;
    this.#runSignal.throwIfAborted();
    switch (message.type) {
      case 'HELLO':
        return this.#register();
      case 'REGISTERED':
        return this.#allowLaunch();
      case 'AUTHORITY_REQUEST':
        return this.#grantBudget(message.id);
      case 'LAUNCHED':
        return this.#acceptBrowser(message);
    }
  }

  /** Writes the worker into the journal before the worker learns its plan. */
  async #register(): Promise<void> {
    const { pid } = this.#child;
    assertConfirmed(this.#stage === 'HELLO' && !this.#plan.process && pid !== undefined);
    const identity = await captureOwnedProcess(pid, this.#plan.nonce);
    assertConfirmed(this.#stage === 'HELLO');
    if (this.#closing) return;
    await this.#binding.registered(identity);
    this.#plan = { ...this.#plan, process: identity };
    this.#stage = 'REGISTERED';
    this.#send({ type: 'INIT', plan: this.#plan });
  }

  /** Notes in the journal that a browser may exist, before the worker may start one. */
  async #allowLaunch(): Promise<void> {
    assertConfirmed(this.#stage === 'REGISTERED');
    this.#stage = 'READY';
    await this.#binding.allowLaunch();
    this.#plan = { ...this.#plan, launchAllowed: true };
    this.#send({ type: 'LAUNCH', launch: this.#launch });
  }

  #grantBudget(id: string): void {
    assertConfirmed(this.#stage !== 'HELLO');
    const budget = AuthorityBudget.parse(this.#binding.authorityBudget());
    if (!this.#closing) this.#send({ type: 'BUDGET', id, budget });
  }

  async #acceptBrowser({ endpoint, owner }: LaunchedBrowser): Promise<void> {
    const { process: worker, browserNonce } = this.#plan;
    assertConfirmed(this.#stage === 'READY' && worker !== null && owner.nonce === browserNonce);
    assertConfirmed(isSameProcess(owner.mainProcess, worker));
    const receipt = await readWorkerReceipt(this.#plan);
    assertConfirmed(receipt?.phase === 'READY' && JSON.stringify(receipt.browser) === JSON.stringify(owner));
    clearTimeout(this.#readyTimer);
    this.#ready.resolve({ endpoint, owner });
  }

  #fail(): void {
    this.#refuse('BROWSER_UNAVAILABLE');
    this.#closeQuietly();
  }

  #refuse(code: LocalWebBoundaryCode): void {
    this.#ready.reject(new LocalWebBoundaryError(code));
  }

  #send(message: HostMessage): void {
    if (this.#child.connected) this.#child.send(message, () => {});
  }
}

/** The worker leads a process group of its own, so that no signal of a terminal ends it before its browser. */
function spawnWorker(entry: string, nonce: string): ChildProcess {
  return spawn(process.execPath, [entry, runOwnerArgument(nonce)], {
    // The application's own program, as a plain Node.js.
    env: { ...browserEnvironment(), ELECTRON_RUN_AS_NODE: '1' },
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    serialization: 'json',
    detached: process.platform !== 'win32',
    windowsHide: true,
  });
}
