import { AuthorityBudgetLease } from '../authority-budget-lease.ts';
import type { BrowserLaunchRequest } from '../browser-launch-request.ts';
import { HostMessage, type WorkerMessage } from '../browser-worker-messages.ts';
import type { BrowserWorkerPlan } from '../browser-worker-plan.ts';
import { assertConfirmed } from '../processes/cleanup-unconfirmed.ts';
import { toolMs } from '../processes/time-limits.ts';
import { writeWorkerReceipt } from '../worker-plan-files.ts';
import type { EndReason } from '../worker-records.ts';
import { GuardedBrowser } from './guarded-browser.ts';
import type { BrowserDriver } from './launch-browser.ts';

/** The main process looks at the processes before it answers for the first time. */
const registrationMs = toolMs + 5000;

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
  #browser: GuardedBrowser | null = null;
  #isRegistered = false;
  #endReason: EndReason = null;
  #ending: Promise<void> | null = null;
  /** `end` waits for both, as it writes the last receipt. */
  #initialised: Promise<void> = Promise.resolve();
  #launched: Promise<void> = Promise.resolve();
  #watchdog: NodeJS.Timeout | undefined;
  #runTimer: NodeJS.Timeout | undefined;
  #budgetRequests: NodeJS.Timeout | undefined;

  constructor(options: BrowserWorkerOptions) {
    this.#options = options;
    this.#resetWatchdog();
    options.send({ type: 'HELLO' });
    // The driver takes long to load, and there is time until the main process answers.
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
    assertConfirmed(!this.#plan && !this.#ending && plan.nonce === this.#options.nonce);
    assertConfirmed(plan.process?.pid === process.pid && !plan.launchAllowed);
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
    assertConfirmed(this.#plan !== null && this.#isRegistered && !this.#ending && !this.#browser);
    this.#lease.assertActive();
    this.#resetWatchdog();
    this.#runTimer = setTimeout(() => this.end('RUN_TIMEOUT'), request.overallTimeoutMs);
    this.#browser = new GuardedBrowser({
      plan: this.#plan,
      request,
      gateScript: this.#options.gateScript,
      driver: this.#driver,
      lease: this.#lease,
      isEnding: () => this.#ending !== null,
      onFailure: () => this.end(),
    });
    const launch = this.#launch(this.#browser);
    // `end` waits for the launch to settle, so a failed launch must not wait for `end`.
    this.#launched = launch.catch(() => this.#options.send({ type: 'FAILED' }));
    launch.catch(() => this.end());
  }

  async #launch(browser: GuardedBrowser): Promise<void> {
    const launched = await browser.launch();
    if (!this.#ending) this.#options.send({ type: 'LAUNCHED', ...launched });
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

    const isClean = await this.#closeBrowser();
    this.#options.send({ type: 'ENDED' });
    // Gives the last message a moment to get out.
    setTimeout(() => this.#options.exit(isClean ? 0 : 1), 10);
  }

  /** Returns whether it is proven that no browser is left, and writes that into the last receipt. */
  async #closeBrowser(): Promise<boolean> {
    try {
      await this.#browser?.close();
      await this.#writeLastReceipt('CLOSED');
      return true;
    } catch {
      await this.#writeLastReceipt('UNKNOWN').catch(() => {});
      return false;
    }
  }

  async #writeLastReceipt(phase: 'CLOSED' | 'UNKNOWN'): Promise<void> {
    const browser = this.#browser?.identity ?? null;
    if (this.#plan) await writeWorkerReceipt(this.#plan, phase, browser, this.#endReason);
  }

  #resetWatchdog(): void {
    clearTimeout(this.#watchdog);
    this.#watchdog = setTimeout(() => this.end(), this.#plan ? 5000 : registrationMs);
  }
}
