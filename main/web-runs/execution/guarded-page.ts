import type { Browser, BrowserContext, Page, Request, Route } from 'playwright-core';
import {
  type LocalWebBoundaryCode,
  LocalWebBoundaryError,
} from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { BrowserLaunchRequest } from '../browser/browser-launch-request.ts';
import type { DestinationGuard } from '../network/destination-guard.ts';
import type { PageConnections } from './page-connections.ts';
import type { RunControl } from './run-control.ts';
import { blocked, endingFor } from './run-ending.ts';
import { trapUnsupportedApis } from './unsupported-api-trap.ts';

export type PageRules = {
  control: RunControl;
  guard: DestinationGuard;
  connections: PageConnections;
  actionTimeoutMs: number;
  /** The only way to the network. */
  proxy: BrowserLaunchRequest['proxy'];
  /** Hears of the way to another page before the page does. */
  onNavigation: () => void;
  /** Hears why the way to another page has led nowhere. */
  onPageLost: (code: LocalWebBoundaryCode) => void;
};

const ignore = () => {};

/**
 * How a browser calls an answer that never came or was cut off, within an encrypted connection too. It also breaks
 * everything off itself when the computer's network changes, as with a VPN that connects.
 */
const brokenConnection = new RegExp(
  `ERR_(${[
    'CONNECTION',
    'EMPTY_RESPONSE',
    'CONTENT_LENGTH_MISMATCH',
    'INCOMPLETE_CHUNKED',
    'TUNNEL_CONNECTION',
    'HTTP2_PROTOCOL',
    'HTTP2_PING_FAILED',
    'TIMED_OUT',
    'NETWORK_CHANGED',
    'NETWORK_IO_SUSPENDED',
    'INTERNET_DISCONNECTED',
  ].join('|')})`,
);

/** Opens the one page of a run. What a run cannot follow ends it. */
export async function openGuardedPage(browser: Browser, rules: PageRules): Promise<Page> {
  const context = await browser.newContext({
    serviceWorkers: 'block',
    acceptDownloads: false,
    // All others are refused. Browsers let every page write there, and a run's has a clipboard of its own.
    permissions: ['clipboard-write'],
    // A company's policy overrules the proxy that the browser was started with, but not that of a context.
    proxy: { ...rules.proxy, bypass: '<-loopback>' },
    viewport: { width: 1280, height: 800 },
    ignoreHTTPSErrors: false,
  });
  context.setDefaultTimeout(rules.actionTimeoutMs);
  context.setDefaultNavigationTimeout(rules.actionTimeoutMs);
  await guardContext(context, rules);
  const page = await context.newPage();
  await watchUnreachable(page, rules);
  page.on('dialog', (dialog) => {
    rules.control.end(blocked('DIALOG_UNSUPPORTED'));
    dialog.dismiss().catch(ignore);
  });
  // The context's route does not see those that a worker of the page opens.
  page.on('websocket', () => rules.control.end(blocked('WEBSOCKET_UNSUPPORTED')));
  page.on('download', (download) => {
    rules.control.end(blocked('DOWNLOAD_UNSUPPORTED'));
    download.cancel().catch(ignore);
  });
  return page;
}

/** No request tells of an address that the browser's profile forbids, only the page that is shown in its place. */
async function watchUnreachable(page: Page, { control, guard }: PageRules): Promise<void> {
  const protocol = await page.context().newCDPSession(page);
  protocol.on('Page.frameNavigated', ({ frame: { unreachableUrl } }) => {
    if (!unreachableUrl) return;
    try {
      guard.destination(unreachableUrl);
    } catch {
      control.end(blocked('DESTINATION_FORBIDDEN'));
    }
  });
  await protocol.send('Page.enable');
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
  context.on('requestfailed', (request) => requests.noteFailure(request));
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
      await this.#rules.connections.assertActive();
      this.#check(request);
      if (this.#isNavigation(request)) {
        this.#rules.connections.beginPage();
        this.#rules.onNavigation();
      }
      await route.continue();
    } catch (error) {
      this.#refuse(request, error);
      await route.abort('blockedbyclient').catch(ignore);
    }
  }

  /** The driver also tells of what pages gave up by themselves, and of what they were not allowed to read. */
  noteFailure(request: Request): void {
    const { control, connections, guard, onPageLost } = this.#rules;
    const reason = request.failure()?.errorText ?? '';
    if (!control.isLive || reason.includes('ERR_ABORTED')) return;
    // What the browser's profile forbids, after a redirect.
    if (reason.includes('BLOCKED_BY_ADMINISTRATOR')) {
      control.end(blocked('DESTINATION_FORBIDDEN'));
      return;
    }
    if (brokenConnection.test(reason) && !guard.isWithheld(request.url())) {
      connections.noteFailure('NETWORK_UNAVAILABLE');
    }
    if (this.#isNavigation(request)) onPageLost(connections.failure ?? 'NETWORK_UNAVAILABLE');
  }

  #isNavigation(request: Request): boolean {
    if (!request.isNavigationRequest()) return false;
    try {
      return request.frame() === this.#page?.mainFrame();
    } catch {
      // A window that has only just opened has no frame yet.
      return false;
    }
  }

  #check(request: Request): void {
    if (request.frame().page() !== this.#page) throw new LocalWebBoundaryError('POPUP_UNSUPPORTED');
    this.#rules.guard.destination(request.url());
  }

  #refuse(request: Request, error: unknown): void {
    const { control, guard } = this.#rules;
    const unknown = request.isNavigationRequest() ? 'POPUP_UNSUPPORTED' : 'PROTOCOL_FORBIDDEN';
    const code = error instanceof LocalWebBoundaryError ? error.code : unknown;
    const refusedOrigin = code === 'DESTINATION_FORBIDDEN' ? guard.missingOrigin(request.url()) : undefined;
    control.end({ ...endingFor(code), refusedOrigin });
  }
}
