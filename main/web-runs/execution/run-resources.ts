import type { Browser } from 'playwright-core';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { BrowserLaunchRequest } from '../browser/browser-launch-request.ts';
import { createBrowserProfile, removeBrowserProfile } from '../browser/browser-profile.ts';
import type { BrowserWorkerBinding } from '../browser/browser-worker-binding.ts';
import { type BrowserWorkerHandle, startBrowserWorker } from '../browser/browser-worker-host.ts';
import type { EndReason } from '../browser/worker-records.ts';
import { type LoopbackProxy, startLoopbackProxy } from '../network/loopback-proxy.ts';
import { openOwnWorld } from '../page/own-world.ts';
import { DirectBrowser } from './direct-browser.ts';

const connectMs = 5000;
const closeMs = 5000;

/**
 * Loads the browser driver with the first run, so that the application starts without it. It has to be loaded before
 * any browser: on a busy machine this holds the process up for so long that the browser's guard would take it for gone.
 */
export async function loadDriver() {
  const driver = await import('playwright-core');
  await openOwnWorld(driver.selectors);
  return driver;
}

/** What a run has started, and the proof that nothing of it is left. */
export class RunResources {
  #proxy: LoopbackProxy | undefined;
  #profile: string | undefined;
  #browser: BrowserWorkerHandle | undefined;
  #connection: Browser | undefined;

  async startProxy(input: Parameters<typeof startLoopbackProxy>[0]): Promise<LoopbackProxy> {
    this.#proxy = await startLoopbackProxy(input);
    return this.#proxy;
  }

  async createProfile(root: string): Promise<string> {
    this.#profile = await createBrowserProfile(root);
    return this.#profile;
  }

  startBrowser(
    launch: BrowserLaunchRequest,
    worker: BrowserWorkerBinding | undefined,
    signal: AbortSignal,
  ): BrowserWorkerHandle {
    this.#browser = worker ? startBrowserWorker(worker, launch, signal) : new DirectBrowser(launch);
    return this.#browser;
  }

  async connect(endpoint: string): Promise<Browser> {
    const { chromium } = await loadDriver();
    this.#connection = await chromium.connect(endpoint, { timeout: connectMs });
    return this.#connection;
  }

  /** Why the browser's guard ended it by itself. */
  get expiryReason(): EndReason {
    return this.#browser?.expiryReason() ?? null;
  }

  beginClosing(): void {
    // Never fails; `confirmClosed` tells how it went.
    void this.#close();
  }

  async confirmClosed(): Promise<boolean> {
    const [proxy, browser] = await this.#close();
    // Whatever cannot be removed goes with the next start.
    if (this.#profile && browser?.status === 'fulfilled') {
      await removeBrowserProfile(this.#profile).catch(() => {});
    }
    return (
      proxy?.status === 'fulfilled' && browser?.status === 'fulfilled' && !this.#connection?.isConnected()
    );
  }

  #close() {
    const closeWithin = (close: (() => Promise<void>) | undefined) =>
      close && raceAbort(timeLimit(closeMs), close);
    return Promise.allSettled([
      closeWithin(this.#proxy?.close),
      this.#browser?.close(),
      closeWithin(this.#connection && (() => this.#connection?.close() ?? Promise.resolve())),
    ]);
  }
}
