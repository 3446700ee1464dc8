import type { Page, Request } from 'playwright-core';
import { late, until } from '../actions/until.ts';

/** What comes in other ways, such as pictures, changes nothing that a step could meet. */
const telling: ReadonlySet<string> = new Set(['document', 'script', 'xhr', 'fetch']);
/** What an answer leads to takes a moment, such as a dialog that shows it. */
const digestionMs = 300;
/** Some sites ask only after an animation, or a while after the last key. */
const longestPauseMs = 1000;

/**
 * Follows what the last action has set going: what the page asks for because of it, what it asks for because of the answer,
 * and so on. Polls and advertisements go on beside it.
 */
export class PageRequests {
  readonly #open = new Set<Request>();
  readonly #followed = new Set<Request>();
  /** What was open at the action has nothing to do with it, even if it is asked for again and again. */
  #known = new Set<string>();
  #lastAt = Number.NEGATIVE_INFINITY;

  constructor(page: Page) {
    page.on('request', (request) => {
      this.#open.add(request);
      const isOfPage = request.frame() === page.mainFrame() && telling.has(request.resourceType());
      const place = placeOf(request);
      if (!isOfPage || this.#quietMs > longestPauseMs || this.#known.has(place)) return;
      // Polls read the same again, while an upload may send one part after the other.
      if (request.method() === 'GET') this.#known.add(place);
      this.#followed.add(request);
    });
    // Some replies never end, such as a stream of news.
    page.on('response', (response) => this.#close(response.request()));
    page.on('requestfailed', this.#close);
  }

  /** Whether the page waits for an answer, or has only just got one. */
  get areAwaited(): boolean {
    return this.#quietMs < digestionMs;
  }

  readonly beginAction = (): void => {
    this.#followed.clear();
    this.#known = new Set([...this.#open].map(placeOf));
    this.#lastAt = performance.now();
  };

  /** Waits until the page has done what the last action has set going, as that would end with the browser. */
  async finishAction(signal: AbortSignal): Promise<void> {
    const look = async () => {
      if (this.#quietMs < longestPauseMs) throw late();
    };
    // Some pages never rest.
    await until(look, signal).catch(() => {});
  }

  get #quietMs(): number {
    return this.#followed.size > 0 ? 0 : performance.now() - this.#lastAt;
  }

  readonly #close = (request: Request) => {
    this.#open.delete(request);
    if (this.#followed.delete(request)) this.#lastAt = performance.now();
  };
}

/** Without its numbers, as the next request may have others. */
function placeOf(request: Request): string {
  const { pathname } = new URL(request.url());
  return `${request.method()} ${pathname.replace(/[^/]*\d[^/]*/g, '*')}`;
}
