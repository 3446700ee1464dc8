import { BrowserWindow, screen, shell, type WebContents } from 'electron';
import type { EventMap } from '../../../shared/contracts/channels/channel-map.ts';
import { IpcChannels } from '../../../shared/contracts/channels/ipc-channels.ts';
import { product } from '../../../shared/product.ts';
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { ExportDownload } from '../windows/export-download.ts';
import { isInSight, mainWindowBounds } from '../windows/window-bounds.ts';
import { askAfterLoadFailure } from './load-failure-dialog.ts';
import type { LocalizedText } from './localized-text.ts';
import { onceReadyToShow } from './once-ready-to-show.ts';
import { windowBackground } from './window-background.ts';

type MainWindowOptions = {
  pageAddress: string;
  bridgeScript: string;
  icon: string;
  localizedText: LocalizedText;
  exportDownload: ExportDownload;
  activity: HostActivity;
  beginQuit: () => void;
  onShown: () => void;
};

/** The application's single main window. Closing it hides it, until the application quits. */
export class MainWindow {
  readonly #options: MainWindowOptions;
  #window: BrowserWindow | undefined;
  #askingAfterFailure = false;

  constructor(options: MainWindowOptions) {
    this.#options = options;
  }

  /** The window itself; none before it is created and once it is destroyed. */
  get window(): BrowserWindow | undefined {
    return this.#window?.isDestroyed() ? undefined : this.#window;
  }

  get page(): WebContents | undefined {
    return this.window?.webContents;
  }

  /** Brings the window to the front, creating it where there is none. */
  show(): void {
    if (this.window === undefined) this.create();
    else this.bringForward();
  }

  bringForward(): void {
    const window = this.window;
    if (!window) return;
    if (window.isMinimized()) window.restore();
    returnToSight(window);
    window.show();
    window.focus();
  }

  /** Asks the window to close, which hides it unless the application is quitting. */
  close(): void {
    this.window?.close();
  }

  send<Event extends keyof EventMap>(event: Event, ...values: EventMap[Event]): void {
    this.page?.send(event, ...values);
  }

  create(): void {
    const window = new BrowserWindow({
      ...boundsHere(),
      title: product.name,
      show: false,
      backgroundColor: windowBackground(),
      icon: this.#options.icon,
      ...(process.platform === 'darwin' && {
        titleBarStyle: 'hiddenInset',
        trafficLightPosition: { x: 14, y: 11 },
      }),
      webPreferences: {
        preload: this.#options.bridgeScript,
        sandbox: true,
        contextIsolation: true,
        nodeIntegration: false,
        // Its dictionaries would come from elsewhere.
        spellcheck: false,
      },
    });
    this.#window = window;
    this.#followWindow(window);
    this.#guardNavigation(window.webContents);
    void this.#load(window);
  }

  #followWindow(window: BrowserWindow): void {
    onceReadyToShow(window, () => {
      if (!this.#options.activity.isQuitting) window.show();
    });
    window.on('show', this.#options.onShown);
    window.on('close', (event) => {
      if (this.#options.activity.isQuitting) return;
      event.preventDefault();
      hide(window);
    });
    window.on('closed', () => {
      if (this.#window === window) this.#window = undefined;
      this.#forgetOpenWork();
    });
    window.on('app-command', (_event, command) => {
      if (command === 'browser-backward') this.send(IpcChannels.APP_NAVIGATE, 'back');
      if (command === 'browser-forward') this.send(IpcChannels.APP_NAVIGATE, 'forward');
    });
    // The start of a navigation says nothing yet: a project's export starts one that leaves the page as it is.
    window.webContents.on('did-navigate', () => {
      this.#forgetOpenWork();
      window.webContents.setBackgroundThrottling(true);
    });
    window.webContents.on('render-process-gone', (_event, { reason }) => {
      this.#forgetOpenWork();
      if (reason !== 'clean-exit') void this.#recoverFromFailure(window);
    });
  }

  /** The page that told of it is gone. */
  #forgetOpenWork(): void {
    this.#options.activity.isPageUnsaved = false;
    this.#options.activity.isBatchRunning = false;
  }

  #guardNavigation(page: WebContents): void {
    page.setWindowOpenHandler(({ url }) => {
      if (/^(https?|mailto):/.test(url)) void shell.openExternal(url).catch(() => {});
      return { action: 'deny' };
    });
    page.on('will-navigate', (details) => {
      // A reload keeps the address; the development server needs it.
      if (details.url === this.#options.pageAddress) return;
      details.preventDefault();
      if (this.#options.exportDownload.isAt(details.url)) page.downloadURL(details.url);
    });
  }

  async #load(window: BrowserWindow): Promise<void> {
    try {
      await window.loadURL(this.#options.pageAddress);
    } catch {
      await this.#recoverFromFailure(window);
    }
  }

  async #recoverFromFailure(window: BrowserWindow): Promise<void> {
    const isOver = () => this.#options.activity.isQuitting || window.isDestroyed();
    if (this.#askingAfterFailure || isOver()) return;
    this.#askingAfterFailure = true;
    window.show();
    const answer = await askAfterLoadFailure(window, this.#options.localizedText).finally(() => {
      this.#askingAfterFailure = false;
    });
    if (isOver()) return;
    if (answer === 'retry') await this.#load(window);
    else this.#options.beginQuit();
  }
}

/** On the display at which the user is. */
const boundsHere = () =>
  mainWindowBounds(screen.getDisplayNearestPoint(screen.getCursorScreenPoint()).workArea);

/** Windows leaves a hidden window where it is, also when its display goes. */
function returnToSight(window: BrowserWindow): void {
  const workAreas = screen.getAllDisplays().map(({ workArea }) => workArea);
  if (isInSight(window.getBounds(), workAreas)) return;
  // A maximised window would keep its place.
  if (window.isMaximized()) window.unmaximize();
  window.setBounds(boundsHere());
}

/** On macOS a window that is hidden while it fills the screen leaves that screen black. */
function hide(window: BrowserWindow): void {
  if (process.platform === 'darwin' && window.isFullScreen()) {
    window.once('leave-full-screen', () => window.hide());
    window.setFullScreen(false);
  } else window.hide();
}
