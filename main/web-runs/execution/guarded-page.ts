import type { Browser, BrowserContext, Page, Request, Route } from 'playwright-core';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { DestinationGuard } from '../network/destination-guard.ts';
import type { RunControl } from './run-control.ts';
import { blocked, endingFor } from './run-ending.ts';
import { trapUnsupportedApis } from './unsupported-api-trap.ts';

export type PageRules = {
  control: RunControl;
  guard: DestinationGuard;
  actionTimeoutMs: number;
  /** Hears of the way to another page before the page does. */
  onNavigation: () => void;
};

const ignore = () => {};

/** Opens the one page of a run. What a run cannot follow ends it. */
export async function openGuardedPage(browser: Browser, rules: PageRules): Promise<Page> {
  const context = await browser.newContext({
    serviceWorkers: 'block',
    acceptDownloads: false,
    permissions: [],
    viewport: { width: 1280, height: 800 },
    ignoreHTTPSErrors: false,
  });
  context.setDefaultTimeout(rules.actionTimeoutMs);
  context.setDefaultNavigationTimeout(rules.actionTimeoutMs);
  await guardContext(context, rules);
  const page = await context.newPage();
  page.on('dialog', (dialog) => {
    rules.control.end(blocked('DIALOG_UNSUPPORTED'));
    dialog.dismiss().catch(ignore);
  });
  page.on('download', (download) => {
    rules.control.end(blocked('DOWNLOAD_UNSUPPORTED'));
    download.cancel().catch(ignore);
  });
  return page;
}

async function guardContext(context: BrowserContext, rules: PageRules): Promise<void> {
  const { control } = rules;
  const requests = new RequestGuard(rules);
  context.on('page', (page) => {
    if (requests.adopt(page)) return;
    control.end(blocked('POPUP_UNSUPPORTED'));
    page.close().catch(ignore);
  });
  context.on('serviceworker', () => control.end(blocked('PROTOCOL_FORBIDDEN')));
  context.on('request', (request) => requests.watch(request));
  await context.route('**/*', (route) => requests.guardRoutedRequest(route));
  await context.routeWebSocket(/.*/, (socket) => {
    control.end(blocked('WEBSOCKET_UNSUPPORTED'));
    socket.close().catch(ignore);
  });
  await trapUnsupportedApis(context, () => control.end(blocked('PROTOCOL_FORBIDDEN')));
}

/** Checks each request as it starts; a redirect starts one that is never routed. */
class RequestGuard {
  readonly #rules: PageRules;
  #page: Page | undefined;

  constructor(rules: PageRules) {
    this.#rules = rules;
  }

  /** The first page is the run's own. */
  adopt(page: Page): boolean {
    this.#page ??= page;
    return this.#page === page;
  }

  watch(request: Request): void {
    if (!this.#rules.control.isLive) return;
    try {
      this.#check(request);
    } catch (error) {
      this.#refuse(request, error);
    }
  }

  async guardRoutedRequest(route: Route): Promise<void> {
    const request = route.request();
    try {
      await this.#rules.control.assertAuthority();
      this.#check(request);
      if (request.isNavigationRequest() && request.frame() === this.#page?.mainFrame()) {
        this.#rules.onNavigation();
      }
      await route.continue();
    } catch (error) {
      this.#refuse(request, error);
      await route.abort('blockedbyclient').catch(ignore);
    }
  }

  #check(request: Request): void {
    if (request.frame().page() !== this.#page) throw new LocalWebBoundaryError('POPUP_UNSUPPORTED');
    this.#rules.guard.destination(request.url());
  }

  #refuse(request: Request, error: unknown): void {
    const unknown = request.isNavigationRequest() ? 'POPUP_UNSUPPORTED' : 'PROTOCOL_FORBIDDEN';
    this.#rules.control.end(endingFor(error instanceof LocalWebBoundaryError ? error.code : unknown));
  }
}
