import { randomUUID } from 'node:crypto';
import type { BrowserServer } from 'playwright-core';
import { browserLaunchOptions } from '../browser/browser-launch.ts';
import type { BrowserLaunchRequest } from '../browser/browser-launch-request.ts';
import type { BrowserWorkerHandle, LaunchedBrowser } from '../browser/browser-worker-host.ts';
import type { OwnedProcessIdentity } from '../browser/owned-process-identity.ts';
import { captureOwnedProcess } from '../browser/process-ownership.ts';
import { cleanupUnconfirmed } from '../browser/processes/cleanup-unconfirmed.ts';
import { closeServer } from '../browser/worker/close-server.ts';

/** A run's browser without a worker to guard it: it lives no longer than this process wants. */
export class DirectBrowser implements BrowserWorkerHandle {
  readonly ready: Promise<LaunchedBrowser>;
  readonly signal = new AbortController().signal;
  #server: BrowserServer | undefined;
  #owner: OwnedProcessIdentity | null = null;
  #closing: Promise<void> | undefined;

  constructor(launch: BrowserLaunchRequest) {
    this.ready = this.#launch(launch);
    this.ready.catch(() => {});
  }

  expiryReason(): null {
    return null;
  }

  close(): Promise<void> {
    this.#closing ??= this.#close();
    return this.#closing;
  }

  async #launch(launch: BrowserLaunchRequest): Promise<LaunchedBrowser> {
    const nonce = randomUUID();
    const { chromium } = await import('playwright-core');
    this.#server = await chromium.launchServer(browserLaunchOptions(launch, nonce));
    const { pid } = this.#server.process();
    if (pid === undefined) throw cleanupUnconfirmed();
    this.#owner = await captureOwnedProcess(pid, nonce);
    return { endpoint: this.#server.wsEndpoint(), owner: this.#owner };
  }

  async #close(): Promise<void> {
    await this.ready.catch(() => {});
    // A launch that failed may have left a browser that nobody can name.
    if (!this.#server) throw cleanupUnconfirmed();
    await closeServer(this.#server, this.#owner);
  }
}
