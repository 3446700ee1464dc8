import { randomUUID } from 'node:crypto';
import type { EventEmitter } from 'node:events';
import { BrowserWindow, ipcMain } from 'electron';
import { ConsentDecision } from '../../../shared/contracts/channels/consent-bridge.ts';
import { product } from '../../../shared/product.ts';
import type { ConsentWindowOptions, OpenConsentWindow } from '../../core/consent/open-consent-window.ts';
import type { PageName } from '../windows/page-address.ts';
import { comesFromPage, type RequestOrigin } from '../windows/sender-check.ts';
import { onceReadyToShow } from './once-ready-to-show.ts';
import { windowBackground } from './window-background.ts';

type Surroundings = {
  mainWindow: { readonly window: BrowserWindow | undefined };
  bridgeScript: string;
  addressOf: (page: PageName) => string;
  /** How long a question waits for its answer. */
  patienceMs?: number;
};

/** Opens windows that ask the user for trust: over the main window, and one of each kind at a time. */
export function createOpenConsentWindow(surroundings: Surroundings): OpenConsentWindow {
  const openConsentChannels = new Set<string>();

  return async function openConsentWindow(question) {
    const { channel, signal, active } = question;
    const parent = surroundings.mainWindow.window;
    if (!parent || signal?.aborted || !active() || openConsentChannels.has(channel)) return false;
    openConsentChannels.add(channel);
    try {
      return await ask(question, parent, surroundings);
    } finally {
      openConsentChannels.delete(channel);
    }
  };
}

/** Whatever ends the question before the user has allowed it answers it with a refusal. */
async function ask(
  question: ConsentWindowOptions,
  parent: BrowserWindow,
  { addressOf, bridgeScript, patienceMs = 600_000 }: Surroundings,
): Promise<boolean> {
  const { channel, details, signal, active } = question;
  const id = randomUUID();
  const address = addressOf(question.page);
  const window = createWindow(parent, bridgeScript, question.argument);
  const { promise: decision, resolve: decide } = Promise.withResolvers<boolean>();
  const refuse = () => decide(false);

  const patience = setTimeout(refuse, patienceMs);
  signal?.addEventListener('abort', refuse);
  const stopWatching = watch(parent, window, refuse);

  const page = window.webContents;
  const assertTrusted = (origin: RequestOrigin) => {
    if (!comesFromPage(origin, page, address)) throw new Error('Untrusted consent sender');
  };
  ipcMain.handle(`${channel}:read`, (event) => {
    assertTrusted(event);
    return { ...details, id };
  });
  ipcMain.handle(`${channel}:decide`, (event, given: unknown) => {
    assertTrusted(event);
    const { data: answer } = ConsentDecision.safeParse(given);
    const isApproved = answer?.id === id && answer.checked && answer.approved;
    decide(isApproved && active() && !signal?.aborted);
  });

  window.loadURL(address).catch(refuse);
  try {
    return await decision;
  } finally {
    clearTimeout(patience);
    signal?.removeEventListener('abort', refuse);
    ipcMain.removeHandler(`${channel}:read`);
    ipcMain.removeHandler(`${channel}:decide`);
    stopWatching();
    if (!window.isDestroyed()) window.destroy();
    if (!parent.isDestroyed() && parent.isVisible() && !parent.isMinimized()) parent.focus();
  }
}

function createWindow(parent: BrowserWindow, bridgeScript: string, argument: string): BrowserWindow {
  const window = new BrowserWindow({
    parent,
    modal: true,
    show: false,
    frame: false,
    autoHideMenuBar: true,
    width: 720,
    height: 820,
    minWidth: 360,
    minHeight: 480,
    title: product.name,
    backgroundColor: windowBackground(),
    webPreferences: {
      preload: bridgeScript,
      additionalArguments: [argument],
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      spellcheck: false,
      backgroundThrottling: false,
    },
  });
  // On macOS the menu belongs to the application, not to a window.
  if (process.platform !== 'darwin') window.removeMenu();
  onceReadyToShow(window, () => {
    window.show();
    window.focus();
  });
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  window.webContents.on('will-navigate', (event) => event.preventDefault());
  return window;
}

/** Calls `onEnd` when the window that asks, or the page that waits for the answer, is gone. */
function watch(parent: BrowserWindow, window: BrowserWindow, onEnd: () => void): () => void {
  const onNavigation = (details: { isMainFrame: boolean; isSameDocument: boolean }) => {
    if (details.isMainFrame && !details.isSameDocument) onEnd();
  };
  // macOS also calls a window hidden that another one covers.
  const onHidden = () => {
    if (!parent.isVisible()) onEnd();
  };
  const endings: [EventEmitter, ...Parameters<EventEmitter['on']>][] = [
    [parent, 'hide', onHidden],
    [parent, 'closed', onEnd],
    [parent.webContents, 'did-start-navigation', onNavigation],
    [parent.webContents, 'render-process-gone', onEnd],
    [window, 'closed', onEnd],
    [window.webContents, 'render-process-gone', onEnd],
  ];
  for (const [source, event, listener] of endings) source.on(event, listener);
  return () => {
    for (const [source, event, listener] of endings) source.off(event, listener);
  };
}
