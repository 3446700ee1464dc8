import type { BrowserServer } from 'playwright-core';
import type { AuthorityBudgetLease } from '../authority-budget-lease.ts';
import type { BrowserLaunchRequest } from '../browser-launch-request.ts';
import type { BrowserWorkerPlan } from '../browser-worker-plan.ts';
import type { OwnedProcessIdentity } from '../owned-process-identity.ts';
import {
  awaitNothingMarked,
  captureOwnedProcess,
  killOwnedProcess,
  withMembers,
} from '../process-ownership.ts';
import { assertConfirmed } from '../processes/cleanup-unconfirmed.ts';
import { readWorkerReceipt, writeWorkerReceipt } from '../worker-plan-files.ts';
import { closeServer } from './close-server.ts';
import { GateAnswers, isSameOwner } from './gate-answers.ts';
import { type BrowserDriver, launchBrowser } from './launch-browser.ts';
import { writeLaunchScript } from './launch-script.ts';

type GuardedBrowserOptions = {
  plan: BrowserWorkerPlan;
  request: BrowserLaunchRequest;
  gateScript: string;
  driver: Promise<BrowserDriver>;
  lease: AuthorityBudgetLease;
  isEnding: () => boolean;
  /** Told when the gate of the launch is not what was expected. */
  onFailure: () => void;
};

/** The one browser of a worker: every step of its launch is recorded, so that whoever is left can end it. */
export class GuardedBrowser {
  readonly #options: GuardedBrowserOptions;
  #server: BrowserServer | null = null;
  #identity: OwnedProcessIdentity | null = null;
  #isStarted = false;

  constructor(options: GuardedBrowserOptions) {
    this.#options = options;
  }

  /** The browser's process as far as it is known. */
  get identity(): OwnedProcessIdentity | null {
    return this.#identity;
  }

  async launch(): Promise<{ endpoint: string; owner: OwnedProcessIdentity }> {
    const { plan, request, gateScript } = this.#options;
    await writeWorkerReceipt(plan, 'STARTING', null);
    const script = plan.execGate ? await writeLaunchScript(plan, request, gateScript) : undefined;
    this.#server = await this.#start(script);
    const owner = await this.#prove(this.#server);
    this.#identity = owner;
    await writeWorkerReceipt(plan, 'READY', owner);
    return { endpoint: this.#server.wsEndpoint(), owner };
  }

  /** Fails unless nothing of the browser is left. It comes after the launch has settled. */
  async close(): Promise<void> {
    const { plan } = this.#options;
    if (this.#server) return closeServer(this.#server, this.#identity);
    this.#identity ??= (await readWorkerReceipt(plan))?.browser ?? null;
    if (this.#identity) return killOwnedProcess(this.#identity);
    if (!this.#isStarted) return;
    // A launch that failed before anything was recorded has most likely started no browser.
    await awaitNothingMarked([plan.browserNonce]);
  }

  async #start(script?: string): Promise<BrowserServer> {
    const { isEnding, ...options } = this.#options;
    const driver = await options.driver;
    assertConfirmed(!isEnding());
    const answers = script ? new GateAnswers({ isEnding, ...options }) : undefined;
    this.#isStarted = true;
    try {
      return await launchBrowser(driver, { ...options, script });
    } finally {
      await answers?.stop();
      this.#identity = answers?.browser ?? null;
    }
  }

  async #prove(server: BrowserServer): Promise<OwnedProcessIdentity> {
    const { plan } = this.#options;
    const captured = await captureOwnedProcess(server.process().pid ?? 0, plan.browserNonce);
    if (!plan.execGate) return captured;
    const receipt = await readWorkerReceipt(plan);
    assertConfirmed(receipt?.phase === 'PERMITTED' && receipt.browser !== null);
    assertConfirmed(isSameOwner(receipt.browser, captured));
    return withMembers(receipt.browser, captured.members);
  }
}
