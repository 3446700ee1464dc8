import type { Page, Request } from 'playwright-core';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { late, until } from '../actions/until.ts';

/** What comes in other ways, such as pictures, changes nothing that a step could meet. */
const telling: ReadonlySet<string> = new Set(['document', 'script', 'stylesheet', 'xhr', 'fetch']);
/** What an answer leads to takes a moment, such as a dialog that shows it. */
const digestionMs = 300;
/** Some sites ask only after an animation, or a while after the last key. */
const longestPauseMs = 1000;
/** Within this time, most pages have done what the last press has set going. */
const longestWorkMs = 5000;

/**
 * Follows what the last action has set going: what the page asks for because of it, what it asks for because of the answer,
 * and so on. Polls and advertisements go on beside it.
 */
export class PageRequests {
  readonly #open = new Set<Request>();
  readonly #followed = new Set<Request>();
  /** What was open at the action has nothing to do with it, even if it is asked for again and again. */
  readonly #known = new Set<string>();
  readonly #asked = new Set<string>();
  /** A press may have to wait for its button, and sets nothing going before. */
  #isActing = false;
  #lastAt = Number.NEGATIVE_INFINITY;

  constructor(page: Page) {
    page.on('request', (request) => {
      this.#open.add(request);
      const isOfPage = request.frame() === page.mainFrame() && telling.has(request.resourceType());
      const place = placeOf(request);
      if (!isOfPage || this.#quietMs > longestPauseMs || this.#known.has(place)) return;
      // Polls read the same again and again, while an answer may be asked for anew once, and an upload has many parts.
      if (request.method() === 'GET' && this.#asked.has(place)) this.#known.add(place);
      this.#asked.add(place);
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
    this.#asked.clear();
    this.#followed.clear();
    this.#known.clear();
    for (const request of this.#open) {
      if (isAhead(request)) this.#followed.add(request);
      else this.#known.add(placeOf(request));
    }
    this.#isActing = true;
  };

  endAction(): void {
    if (this.#isActing) this.#lastAt = performance.now();
    this.#isActing = false;
  }

  /** Waits until the page has done what the last action has set going, as that would end with the page. */
  async finishAction(signal: AbortSignal | undefined): Promise<void> {
    const look = async () => {
      if (this.#quietMs < longestPauseMs) throw late();
    };
    // Some pages never rest.
    await until(look, joinSignals(signal, timeLimit(longestWorkMs))).catch(() => {});
  }

  get #quietMs(): number {
    return this.#isActing || this.#followed.size > 0 ? 0 : performance.now() - this.#lastAt;
  }

  readonly #close = (request: Request) => {
    this.#open.delete(request);
    if (this.#followed.delete(request)) this.#lastAt = performance.now();
  };
}

/** Some sites ask for the next page as soon as the mouse is over its link. */
const isAhead = (request: Request) =>
  ['sec-purpose', 'x-sec-purpose', 'purpose'].some((name) => request.headers()[name]?.startsWith('prefetch'));

/** Without its numbers, as the next request may have others. */
function placeOf(request: Request): string {
  const { pathname, search } = new URL(request.url());
  return `${request.method()} ${(pathname + search).replace(/[^/?&=]*\d[^/?&=]*/g, '*')}`;
}
