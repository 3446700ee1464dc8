import type { Rectangle, BrowserWindowConstructorOptions as WindowOptions } from 'electron';
import { theBrowser } from './browser.ts';
import type { PagePlace, PageTarget } from './chromium/chromium.ts';
import { options as shellOptions } from './options.ts';

type State = 'normal' | 'minimized';

/** The window that a person sees, or the room that a page has where there is no display. */
export type SystemWindow = {
  page: PageTarget;
  place(state: State): Promise<unknown>;
  move(bounds: Rectangle): Promise<unknown>;
  close(): Promise<unknown>;
};

let emptyPages = 0;
let unusedPage: Promise<PageTarget> | undefined;

/** Starts the browser and, where nobody sees it, the first window's page, while the application still loads. */
export function startEarly(): void {
  if (shellOptions.presence === 'window') theBrowser();
  else unusedPage = openEmptyPage();
}

/** Opens a window with an empty page; `onCloseRequest` hears a person who wants to close it. */
export function openWindow(wanted: WindowOptions, onCloseRequest: () => void): Promise<SystemWindow> {
  return shellOptions.presence === 'window'
    ? openRealWindow(wanted, onCloseRequest)
    : openUnseenWindow(wanted);
}

/**
 * Blank, as the application's page can then load in the same process. A window without a tab strip can't open a blank
 * page and gets an empty document.
 */
function openEmptyPage(place: PagePlace = {}): Promise<PageTarget> {
  emptyPages += 1;
  const address = place.bare ? 'data:text/html,' : 'about:blank';
  return theBrowser().openPage(`${address}#${emptyPages}`, place);
}

async function openUnseenWindow({ width = 800, height = 600 }: WindowOptions): Promise<SystemWindow> {
  const opening = unusedPage ?? openEmptyPage();
  unusedPage = undefined;
  const page = await opening;
  const size = { width, height, deviceScaleFactor: 1, mobile: false };
  void page.session.send('Emulation.setDeviceMetricsOverride', size);
  return { page, place: async () => {}, move: async () => {}, close: () => closeTarget(page) };
}

async function openRealWindow(
  { x, y, width = 800, height = 600 }: WindowOptions,
  onCloseRequest: () => void,
): Promise<SystemWindow> {
  const { browser } = theBrowser();
  const page = await openEmptyPage({ bare: true });
  const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId: page.id });
  const place = (bounds: {
    left?: number;
    top?: number;
    width?: number;
    height?: number;
    windowState?: State;
  }) => browser.send('Browser.setWindowBounds', { windowId, bounds });
  await place({ left: x, top: y, width, height });
  const letClose = askBeforeClosing(page, onCloseRequest);
  return {
    page,
    place: (windowState) => place({ windowState }),
    move: ({ x, y, width, height }) => place({ left: x, top: y, width, height }),
    close: () => {
      letClose();
      return closeTarget(page);
    },
  };
}

function closeTarget({ id }: PageTarget): Promise<unknown> {
  return theBrowser().browser.send('Target.closeTarget', { targetId: id });
}

/** The browser asks a page whether it may be left; only there can the application keep its window. */
function askBeforeClosing({ session, id }: PageTarget, onCloseRequest: () => void): () => void {
  let mayLeave = false;
  void session.send('Page.addScriptToEvaluateOnNewDocument', {
    source: 'if (window === top) addEventListener("beforeunload", (event) => event.preventDefault())',
  });
  session.on('Page.frameStartedNavigating', ({ frameId }) => {
    if (frameId === id) mayLeave = true;
  });
  session.on('Page.frameStoppedLoading', ({ frameId }) => {
    if (frameId === id) mayLeave = false;
  });
  session.on('Page.javascriptDialogOpening', ({ type }) => {
    if (type !== 'beforeunload') return;
    void session.send('Page.handleJavaScriptDialog', { accept: mayLeave });
    if (!mayLeave) onCloseRequest();
  });
  return () => {
    mayLeave = true;
  };
}
