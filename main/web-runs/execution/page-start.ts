import type { Page, Request } from 'playwright-core';

/** By then a script that has come has asked for others that it needs. */
const pauseMs = 100;

/**
 * Knows whether a page that has just come still waits for scripts. What a server has drawn is there before them, and until
 * they make it answer, a press or a text is lost.
 */
export class PageStart {
  readonly #scripts = new Set<Request>();
  #cameAt = Number.NEGATIVE_INFINITY;
  #lastAt = Number.NEGATIVE_INFINITY;

  constructor(page: Page) {
    const isOfPage = (request: Request) => request.frame() === page.mainFrame();
    page.on('request', (request) => {
      if (request.resourceType() === 'script' && isOfPage(request)) this.#scripts.add(request);
    });
    page.on('response', (response) => {
      const request = response.request();
      if (!request.isNavigationRequest() || !isOfPage(request)) return;
      this.#scripts.clear();
      this.#cameAt = performance.now();
      this.#lastAt = this.#cameAt;
    });
    page.on('requestfinished', this.#end);
    page.on('requestfailed', this.#end);
  }

  /** Some pages never stop asking for scripts. */
  isGoingOn(longestMs: number): boolean {
    const now = performance.now();
    return now - this.#cameAt < longestMs && (this.#scripts.size > 0 || now - this.#lastAt < pauseMs);
  }

  readonly #end = (request: Request) => {
    if (this.#scripts.delete(request)) this.#lastAt = performance.now();
  };
}
