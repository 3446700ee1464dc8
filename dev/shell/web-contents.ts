/*
 * Turns the browser's protocol events for one page into the events and methods that Electron's
 * WebContents offers. The constructor starts preparing the page at once: listeners, scripts and
 * guards are set up before the page is resumed, and whatever needs the page awaits the `page`
 * promise. Navigation events then keep the address and the current document's loaderId, by which
 * loadURL knows that its own document has loaded. Requests from the page go to ipcMain, and events
 * travel back through the page connection.
 */
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import type { IpcMainInvokeEvent, WebContents, WebPreferences } from 'electron';
import { onStrayPage, resume, theBrowser } from './browser.ts';
import type { PageTarget } from './chromium/chromium.ts';
import { download } from './downloads.ts';
import { ipcMain } from './ipc-main.ts';
import { options } from './options.ts';
import { PageConnection } from './page/page-connection.ts';
import { preventable } from './preventable-event.ts';

type WindowOpenHandler = Parameters<WebContents['setWindowOpenHandler']>[0];

/** A frame as handlers compare it: one object for as long as the page exists, whose address changes. */
export type Frame = { url: string };

type Document = { loaderId: string; url: string; urlFragment?: string };

type Offered =
  | 'send'
  | 'isDestroyed'
  | 'setWindowOpenHandler'
  | 'setBackgroundThrottling'
  | 'downloadURL'
  | 'loadURL'
  | 'reload'
  | 'getURL';

/** What one window shows. */
export class PageContents extends EventEmitter implements Pick<WebContents, Offered> {
  readonly mainFrame: Frame = { url: '' };
  readonly page: Promise<PageTarget>;
  isThrottled = true;
  #connection: PageConnection | undefined;
  /**
   * Counts the loadURL calls under way; above zero, 'will-navigate' is not emitted. A count lets
   * loads overlap: when one of two ends, 1 remains and the other still passes unasked.
   */
  #ownLoads = 0;
  /**
   * The loaderId of the document now in the main frame; the next field has that of the last one
   * whose load event came.
   */
  #document: string | undefined;
  #loadedDocument: string | undefined;
  #isDestroyed = false;
  #onWindowOpen: WindowOpenHandler = () => ({ action: 'deny' });

  constructor(opened: Promise<PageTarget>, preferences: WebPreferences) {
    super();
    this.page = opened.then((target) => this.#prepare(target, preferences));
    // Keeps a failed opening from counting as an unhandled rejection. Whoever awaits `page` still
    // gets the error.
    this.page.catch(() => {});
  }

  send(channel: string, ...values: unknown[]): void {
    // Events sent before the page's preparation has begun are dropped, as there is no connection
    // yet.
    this.#connection?.sendEvent(channel, values);
  }

  getURL(): string {
    return this.mainFrame.url;
  }

  async loadURL(url: string): Promise<void> {
    this.#ownLoads += 1;
    try {
      await this.#navigate(url);
    } finally {
      // Also after a failure, or the count would stay above zero and the application could no
      // longer forbid a navigation.
      this.#ownLoads -= 1;
    }
    this.emit('did-finish-load');
  }

  async #navigate(url: string): Promise<void> {
    const { session } = await this.page;
    const { loaderId, errorText } = await session.send('Page.navigate', { url });
    if (errorText) throw new Error(`${errorText} loading '${url}'`);
    // The load event may come before the answer to Page.navigate, so the loaderId is compared
    // before waiting. It is compared again after each wait, since another document may have been
    // the one that loaded.
    while (this.#loadedDocument !== loaderId) await this.#nextDocument();
  }

  #nextDocument(): Promise<void> {
    return new Promise((resolve) => this.once('document-loaded', resolve));
  }

  reload(): void {
    // Goes through loadURL, so the application is not asked about its own reload. A failure is
    // dropped.
    void this.loadURL(this.mainFrame.url).catch(() => {});
  }

  downloadURL(url: string): void {
    void download(url);
  }

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.#onWindowOpen = handler;
  }

  setBackgroundThrottling(isAllowed: boolean): void {
    this.isThrottled = isAllowed;
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  /** Answers a request as if this page had sent it; a test can name another frame than the page's own. */
  request(channel: string, values: unknown[], senderFrame: Frame = this.mainFrame): Promise<unknown> {
    const event = { type: 'frame', sender: this, senderFrame };
    return ipcMain.request(channel, event as unknown as IpcMainInvokeEvent, values);
  }

  markDestroyed(): void {
    // Set before the event, so that its listeners already find isDestroyed() true.
    this.#isDestroyed = true;
    this.emit('destroyed');
  }

  async setOnline(isOnline: boolean): Promise<void> {
    await tellNetwork(await this.page, isOnline);
  }

  /** The browser has taken all of it before the page goes on, so that the application's document finds it. */
  async #prepare(target: PageTarget, preferences: WebPreferences): Promise<PageTarget> {
    const { preload, additionalArguments = [] } = preferences;
    const { session, id } = target;
    this.#connection = new PageConnection(target, {
      bridgeScript: preload ? readFileSync(preload, 'utf8') : '',
      switches: additionalArguments,
      answer: ({ channel, values }) => this.request(channel, values),
    });
    session.on('Page.frameNavigated', ({ frame }) => {
      // Frames inside the page report here too; the main frame is the one whose id equals the
      // target's.
      if (frame.id !== id) return;
      this.#follow(frame);
      this.emit('did-navigate', {}, frame.url);
    });
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      // A changed fragment or history entry brings a new address but no new document, so the
      // loaderId stays.
      if (frameId === id) this.mainFrame.url = url;
    });
    session.on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
      const isSameDocument = navigationType === 'sameDocument';
      if (frameId === id) this.emit('did-start-navigation', { url, isSameDocument, isMainFrame: true });
    });
    session.on('Page.lifecycleEvent', ({ frameId, loaderId, name }) => {
      // A late load event of a document already left has another loaderId and is ignored.
      if (frameId !== id || loaderId !== this.#document || name !== 'load') return;
      this.#loadedDocument = loaderId;
      this.emit('document-loaded');
    });
    session.on('Inspector.targetCrashed', () => {
      this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 });
    });
    // These commands are not awaited one by one; the awaited Page.getFrameTree goes out after them
    // and the page resumes last.
    void session.send('Page.addScriptToEvaluateOnNewDocument', { source: options.pageScript });
    void tellNetwork(target, true);
    void session.send('Page.setLifecycleEventsEnabled', { enabled: true });
    this.#guardNavigation(target);
    this.#refuseWindows(target);
    void session.send('Page.enable');
    const { frameTree } = await session.send('Page.getFrameTree');
    // An event that arrived with this answer is newer.
    if (this.#document === undefined) this.#follow(frameTree.frame);
    await resume(target);
    return target;
  }

  #follow(frame: Document): void {
    // The protocol gives the fragment separately: 'about:blank' and '#1' become 'about:blank#1'.
    this.mainFrame.url = frame.url + (frame.urlFragment ?? '');
    this.#document = frame.loaderId;
  }

  /** Holds each document before it is fetched, so that the application can forbid what the page began. */
  #guardNavigation({ session, id }: PageTarget): void {
    session.on('Fetch.requestPaused', ({ requestId, frameId, request }) => {
      const event = preventable({ url: request.url, isMainFrame: true, isSameDocument: false });
      // Listeners run synchronously within emit, so their decision is known on the next line.
      // Documents of inner frames pause here as well and continue unasked; without an answer a
      // request would hang.
      if (frameId === id && this.#ownLoads === 0) this.emit('will-navigate', event, request.url);
      if (event.defaultPrevented)
        void session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      else void session.send('Fetch.continueRequest', { requestId });
    });
    void session.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] });
  }

  #refuseWindows({ session, id }: PageTarget): void {
    session.on('Page.windowOpen', ({ url, windowName, windowFeatures }) => {
      // The handler hears of the window, but its answer changes nothing: a page with this one as
      // its opener is closed below.
      this.#onWindowOpen({
        url,
        frameName: windowName,
        features: windowFeatures.join(','),
        disposition: 'foreground-tab',
        referrer: { url: this.mainFrame.url, policy: 'default' },
      });
    });
    onStrayPage((opened) => {
      if (opened.openerId !== id) return false;
      void theBrowser().browser.send('Target.closeTarget', { targetId: opened.id });
      return true;
    });
  }
}

/** What the page and those after it know of the network. This machine may have none, which no page needs. */
function tellNetwork({ session }: PageTarget, isOnline: boolean): Promise<unknown> {
  // Must be configurable: a later call with the other value would otherwise throw when it defines
  // the property again.
  const source = `Object.defineProperty(navigator, 'onLine', { value: ${isOnline}, configurable: true });
    dispatchEvent(new Event('${isOnline ? 'online' : 'offline'}'))`;
  return session.send('Page.addScriptToEvaluateOnNewDocument', { source, runImmediately: true });
}
