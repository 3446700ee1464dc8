import type { Page, Request } from 'playwright-core';

/** What a page has asked for since the last action and waits for, such as what a dialog is to show. */
export class PageRequests {
  readonly #open = new Set<Request>();
  /** What was open at the last action has nothing to do with it, even if it is asked for again and again. */
  #others: ReadonlySet<string> = new Set();

  constructor(page: Page) {
    page.on('request', (request) => this.#open.add(request));
    // Some replies never end, such as a stream of news.
    page.on('response', (response) => this.#open.delete(response.request()));
    page.on('requestfailed', (request) => this.#open.delete(request));
  }

  get areOpen(): boolean {
    return [...this.#open].some((request) => !this.#others.has(placeOf(request)));
  }

  readonly beginAction = (): void => {
    this.#others = new Set([...this.#open].map(placeOf));
  };
}

const placeOf = (request: Request) => `${request.method()} ${request.url().replace(/[?#].*/s, '')}`;
