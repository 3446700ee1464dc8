import { EventEmitter } from 'node:events';
import type {
  BrowserWindow as ElectronWindow,
  Rectangle,
  BrowserWindowConstructorOptions as WindowOptions,
} from 'electron';
import type { NativeImage } from './native-image.ts';
import { preventable } from './preventable-event.ts';
import { openWindow, type SystemWindow } from './system-window.ts';
import { PageContents } from './web-contents.ts';

type Offered =
  | 'show'
  | 'hide'
  | 'focus'
  | 'minimize'
  | 'restore'
  | 'close'
  | 'destroy'
  | 'isDestroyed'
  | 'isVisible'
  | 'isMinimized'
  | 'isFocused'
  | 'loadURL'
  | 'isMaximized'
  | 'unmaximize'
  | 'getBounds'
  | 'setBounds'
  | 'isFullScreen'
  | 'setFullScreen'
  | 'removeMenu'
  | 'flashFrame';

/** With Wayland a hidden window may never be drawn. */
const isNeverReady = process.env.XDG_SESSION_TYPE === 'wayland';

/** One window of the application. Its state is kept here, as a browser without a display has none. */
export class BrowserWindow extends EventEmitter implements Pick<ElectronWindow, Offered> {
  static readonly open = new Set<BrowserWindow>();
  static onLastClosed: () => void = () => {};
  static #first = Promise.withResolvers<BrowserWindow>();
  static #focused: BrowserWindow | undefined;

  readonly options: WindowOptions;
  readonly webContents: PageContents;
  overlay: { image: NativeImage; description: string } | undefined;
  isFlashing = false;
  #window: Promise<SystemWindow>;
  #bounds: Rectangle;
  #isVisible = false;
  #isMinimized = false;
  #isFullScreen = false;
  #isDestroyed = false;

  constructor(options: WindowOptions = {}) {
    super();
    this.options = options;
    const { x = 0, y = 0, width = 800, height = 600 } = options;
    this.#bounds = { x, y, width, height };
    this.#window = openWindow(options, () => this.close());
    const page = this.#window.then((window) => window.page);
    this.webContents = new PageContents(page, options.webPreferences ?? {});
    if (!isNeverReady) this.webContents.once('did-finish-load', () => this.emit('ready-to-show'));
    // A person can close a window past the application, as long as they have done nothing in it.
    void this.#window
      .then(({ page }) => page.closed)
      .then(
        () => this.#isDestroyed || this.destroy(),
        () => {},
      );
    BrowserWindow.open.add(this);
    BrowserWindow.#first.resolve(this);
    if (options.show !== false) this.show();
  }

  /** Settles once the page of the first window is set up. */
  static async firstPageReady(): Promise<void> {
    await (await BrowserWindow.#first.promise).webContents.page;
  }

  static getAllWindows(): BrowserWindow[] {
    return [...BrowserWindow.open];
  }

  show(): void {
    this.#isVisible = true;
    this.#place('normal');
    this.emit('show');
    this.focus();
  }

  hide(): void {
    if (!this.#isVisible) return;
    this.#isVisible = false;
    this.#place('minimized');
    this.#leave();
    this.emit('hide');
  }

  focus(): void {
    if (this.#isVisible && !this.#isMinimized) BrowserWindow.#focused = this;
  }

  minimize(): void {
    this.#isMinimized = true;
    this.#place('minimized');
    this.#leave();
  }

  restore(): void {
    this.#isMinimized = false;
    this.#place('normal');
  }

  /** Asks the application first, which may keep the window. */
  close(): void {
    const event = preventable({});
    this.emit('close', event);
    if (!event.defaultPrevented) this.destroy();
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#isVisible = false;
    this.#leave();
    BrowserWindow.open.delete(this);
    void this.#window.then((window) => window.close()).catch(() => {});
    this.webContents.markDestroyed();
    forbidUse(this);
    this.emit('closed');
    if (BrowserWindow.open.size === 0) BrowserWindow.onLastClosed();
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  isVisible(): boolean {
    return this.#isVisible;
  }

  isMinimized(): boolean {
    return this.#isMinimized;
  }

  isFocused(): boolean {
    return BrowserWindow.#focused === this;
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.loadURL(url);
  }

  /** Only a person maximises a window, and the browser doesn't tell of it. */
  isMaximized(): boolean {
    return false;
  }

  unmaximize(): void {}

  getBounds(): Rectangle {
    return { ...this.#bounds };
  }

  setBounds(bounds: Partial<Rectangle>): void {
    this.#bounds = { ...this.#bounds, ...bounds };
    void this.#window.then((window) => window.move(this.#bounds)).catch(() => {});
  }

  isFullScreen(): boolean {
    return this.#isFullScreen;
  }

  setFullScreen(isFull: boolean): void {
    this.#isFullScreen = isFull;
    setImmediate(() => this.emit(isFull ? 'enter-full-screen' : 'leave-full-screen'));
  }

  /** A browser window has no menu of the application; on macOS no window has. */
  removeMenu(): void {
    if (process.platform === 'darwin') throw new TypeError('window.removeMenu is not a function');
  }

  setOverlayIcon(image: NativeImage | null, description: string): void {
    this.overlay = image === null ? undefined : { image, description };
  }

  flashFrame(isOn: boolean): void {
    this.isFlashing = isOn;
  }

  #place(state: 'normal' | 'minimized'): void {
    void this.#window.then((window) => window.place(state)).catch(() => {});
  }

  #leave(): void {
    if (BrowserWindow.#focused === this) BrowserWindow.#focused = undefined;
  }
}

/** Of a window that is gone only one thing can be asked: whether it is. */
function forbidUse(window: BrowserWindow): void {
  const refuse = () => {
    throw new TypeError('Object has been destroyed');
  };
  const names = Object.getOwnPropertyNames(BrowserWindow.prototype);
  for (const name of ['webContents', ...names])
    if (name !== 'isDestroyed') Object.defineProperty(window, name, { get: refuse });
}
