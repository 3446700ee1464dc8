import type { BrowserServer } from 'playwright-core';
import { AuthorityBudgetLease } from '../authority-budget-lease.ts';
import type { BrowserLaunchRequest } from '../browser-launch-request.ts';
import { HostMessage, type WorkerMessage } from '../browser-worker-messages.ts';
import type { BrowserWorkerPlan } from '../browser-worker-plan.ts';
import type { OwnedProcessIdentity } from '../owned-process-identity.ts';
import {
  awaitNothingMarked,
  captureOwnedProcess,
  killOwnedProcess,
  withMembers,
} from '../process-ownership.ts';
import { confirm } from '../processes/cleanup-unconfirmed.ts';
import { readWorkerReceipt, writeWorkerReceipt } from '../worker-plan-files.ts';
import type { EndReason } from '../worker-records.ts';
import { closeBrowser } from './close-browser.ts';
import { GateAnswers, isSameOwner } from './gate-answers.ts';
import { type BrowserDriver, launchBrowser } from './launch-browser.ts';
import { writeLaunchScript } from './launch-script.ts';

type BrowserWorkerOptions = {
  /** Stands on this process's command line. */
  nonce: string;
  gateScript: string;
  loadDriver: () => Promise<BrowserDriver>;
  send: (message: WorkerMessage) => void;
  exit: (status: number) => void;
};

/**
 * Launches the browser of one run and guards it. Whatever is out of order ends both, and so does a main process that
 * is gone or no longer renews the time it gave.
 */
export class BrowserWorker {
  readonly #options: BrowserWorkerOptions;
  readonly #driver: Promise<BrowserDriver>;
  readonly #lease = new AuthorityBudgetLease((reason) => this.end(reason));
  #plan: BrowserWorkerPlan | null = null;
  #server: BrowserServer | null = null;
  #browser: OwnedProcessIdentity | null = null;
  #answers: GateAnswers | null = null;
  #isRegistered = false;
  #isLaunchStarted = false;
  #endReason: EndReason = null;
  #ending: Promise<void> | null = null;
  /** What an end has to wait for, as it writes the last receipt. */
  #initialised: Promise<void> = Promise.resolve();
  #launched: Promise<void> | null = null;
  #watchdog: NodeJS.Timeout | undefined;
  #runTimer: NodeJS.Timeout | undefined;
  #budgetRequests: NodeJS.Timeout | undefined;

  constructor(options: BrowserWorkerOptions) {
    this.#options = options;
    this.#resetWatchdog();
    options.send({ type: 'HELLO' });
    // It takes long to load, and there is time until the answer.
    this.#driver = options.loadDriver();
    this.#driver.catch(() => {});
  }

  async receive(message: unknown): Promise<void> {
    try {
      await this.#handle(HostMessage.parse(message));
    } catch {
      this.end();
    }
  }

  end(reason: EndReason = null): void {
    this.#ending ??= this.#end(reason);
  }

  async #handle(message: HostMessage): Promise<void> {
    switch (message.type) {
      case 'CLOSE':
        return this.end();
      case 'BUDGET':
        return this.#acceptBudget(message);
      case 'INIT':
        this.#initialised = this.#initialise(message.plan);
        return this.#initialised;
      case 'LAUNCH':
        return this.#startLaunch(message.launch);
    }
  }

  async #initialise(plan: BrowserWorkerPlan): Promise<void> {
    confirm(!this.#plan && !this.#ending && plan.nonce === this.#options.nonce);
    confirm(plan.process?.pid === process.pid && !plan.launchAllowed);
    this.#plan = plan;
    await writeWorkerReceipt(plan, 'WAITING', null);
    if (this.#ending) return;
    this.#resetWatchdog();
    this.#requestBudget();
    this.#budgetRequests = setInterval(() => this.#requestBudget(), 1000);
  }

  #requestBudget(): void {
    const id = this.#lease.request();
    if (id) this.#options.send({ type: 'AUTHORITY_REQUEST', id });
  }

  #acceptBudget({ id, budget }: Extract<HostMessage, { type: 'BUDGET' }>): void {
    if (!this.#plan || this.#ending || !this.#lease.accept(id, budget)) return;
    this.#resetWatchdog();
    if (this.#isRegistered) return;
    this.#isRegistered = true;
    this.#options.send({ type: 'REGISTERED' });
  }

  #startLaunch(request: BrowserLaunchRequest): void {
    confirm(this.#plan !== null && this.#isRegistered && !this.#ending && !this.#launched);
    this.#lease.assertActive();
    this.#resetWatchdog();
    this.#runTimer = setTimeout(() => this.end('RUN_TIMEOUT'), request.overallTimeoutMs);
    const launch = this.#launch(this.#plan, request);
    // An end waits for the launch to settle, so a failed launch must not wait for the end that it brings.
    this.#launched = launch.catch(() => this.#options.send({ type: 'FAILED' }));
    launch.catch(() => this.end());
  }

  async #launch(plan: BrowserWorkerPlan, request: BrowserLaunchRequest): Promise<void> {
    await writeWorkerReceipt(plan, 'STARTING', null);
    const script = plan.execGate
      ? await writeLaunchScript(plan, request, this.#options.gateScript)
      : undefined;
    const driver = await this.#driver;
    confirm(!this.#ending);
    if (script) this.#answers = this.#answerGate(plan);
    this.#isLaunchStarted = true;
    try {
      this.#server = await launchBrowser(driver, { plan, request, script });
    } finally {
      await this.#answers?.stop();
      this.#browser = this.#answers?.browser ?? null;
    }
    this.#browser = await this.#proveBrowser(plan, this.#server);
    await writeWorkerReceipt(plan, 'READY', this.#browser);
    const endpoint = this.#server.wsEndpoint();
    if (!this.#ending) this.#options.send({ type: 'LAUNCHED', endpoint, owner: this.#browser });
  }

  #answerGate(plan: BrowserWorkerPlan): GateAnswers {
    return new GateAnswers({
      plan,
      lease: this.#lease,
      isEnding: () => this.#ending !== null,
      onFailure: () => this.end(),
    });
  }

  async #proveBrowser(plan: BrowserWorkerPlan, server: BrowserServer): Promise<OwnedProcessIdentity> {
    const captured = await captureOwnedProcess(server.process().pid ?? 0, plan.browserNonce);
    if (!plan.execGate) return captured;
    const receipt = await readWorkerReceipt(plan);
    confirm(receipt?.phase === 'PERMITTED' && receipt.browser !== null);
    confirm(isSameOwner(receipt.browser, captured));
    return withMembers(receipt.browser, captured.members);
  }

  async #end(reason: EndReason): Promise<void> {
    this.#endReason = reason;
    if (reason) this.#options.send({ type: 'AUTHORITY_EXPIRED', reason });
    this.#lease.dispose();
    clearInterval(this.#budgetRequests);
    clearTimeout(this.#watchdog);
    clearTimeout(this.#runTimer);
    await this.#initialised.catch(() => {});
    await this.#launched;

    const isClean = await this.#closeAll();
    this.#options.send({ type: 'ENDED' });
    // The message is on its way for a moment.
    setTimeout(() => this.#options.exit(isClean ? 0 : 1), 10);
  }

  /** Whether it is proven that no browser is left; the last receipt tells it on. */
  async #closeAll(): Promise<boolean> {
    try {
      const isClean = await this.#closeBrowser();
      await this.#writeLastReceipt(isClean ? 'CLOSED' : 'UNKNOWN');
      return isClean;
    } catch {
      await this.#writeLastReceipt('UNKNOWN').catch(() => {});
      return false;
    }
  }

  async #closeBrowser(): Promise<boolean> {
    if (this.#server) {
      await closeBrowser(this.#server, this.#browser);
      return true;
    }
    if (!this.#plan) return true;
    this.#browser ??= (await readWorkerReceipt(this.#plan))?.browser ?? null;
    if (this.#browser) await killOwnedProcess(this.#browser);
    else if (this.#isLaunchStarted) {
      // A gate that failed before it recorded anything has let no browser start.
      if (!this.#plan.execGate) return false;
      await awaitNothingMarked([this.#plan.browserNonce], 5000);
    }
    return true;
  }

  async #writeLastReceipt(phase: 'CLOSED' | 'UNKNOWN'): Promise<void> {
    if (this.#plan) await writeWorkerReceipt(this.#plan, phase, this.#browser, this.#endReason);
  }

  #resetWatchdog(): void {
    clearTimeout(this.#watchdog);
    this.#watchdog = setTimeout(() => this.end(), this.#plan ? 5000 : 10_000);
  }
}
