import type { Page, Request } from 'playwright-core';

/** What a page has asked for since the last action and waits for, such as what a dialog is to show. */
export class PageRequests {
  readonly #open = new Set<Request>();

  constructor(page: Page) {
    page.on('request', (request) => this.#open.add(request));
    page.on('requestfinished', (request) => this.#open.delete(request));
    page.on('requestfailed', (request) => this.#open.delete(request));
  }

  get areOpen(): boolean {
    return this.#open.size > 0;
  }

  /** What was open before an action has nothing to do with it. */
  readonly beginAction = (): void => this.#open.clear();
}
