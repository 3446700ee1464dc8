/*
 * Plays the part of Electron's `app` in the development shell, as a single object that holds
 * identity, paths and switches and decides about start and end. Switches and the single instance
 * have to be in place early: the switches are read in `becomeReady`, the instance when the lock is
 * requested. Ending runs from the last closed window or a direct call through `quit`, where
 * listeners and windows can refuse, to `exit`, which closes the browser and ends the process.
 */
import { EventEmitter } from 'node:events';
import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import type { AboutPanelOptionsOptions, App } from 'electron';
import { closeBrowser } from './browser.ts';
import { BrowserWindow } from './browser-window.ts';
import { downloadsFolder } from './downloads.ts';
import { options } from './options.ts';
import { preventable } from './preventable-event.ts';
import { profileLayout } from './profile-layout.ts';
import { selectKeyring } from './safe-storage.ts';
import type { SingleInstance } from './single-instance.ts';

/**
 * The members of Electron's `App` that are offered here. `Application` implements this selection,
 * so the compiler checks their signatures against Electron's.
 */
type Offered =
  | 'isPackaged'
  | 'badgeCount'
  | 'setBadgeCount'
  | 'getName'
  | 'setName'
  | 'getVersion'
  | 'getLocale'
  | 'getPath'
  | 'setPath'
  | 'getAppPath'
  | 'setAppUserModelId'
  | 'requestSingleInstanceLock'
  | 'hasSingleInstanceLock'
  | 'releaseSingleInstanceLock'
  | 'isReady'
  | 'whenReady'
  | 'quit'
  | 'exit'
  | 'setAboutPanelOptions'
  | 'showAboutPanel';

type PathName = Parameters<App['getPath']>[0];

const layout = profileLayout(options.profile);
const description = JSON.parse(readFileSync(join(options.applicationFolder, 'package.json'), 'utf8'));

/**
 * Only noted here. `becomeReady` reads `password-store`, so a switch appended after that has no
 * effect on the keyring.
 */
const switches = new Map<string, string>();

/** Switches that the application adds. The shell reads them when it gets ready. */
const commandLine = {
  appendSwitch: (name: string, value = '') => void switches.set(name, value),
  hasSwitch: (name: string) => switches.has(name),
};

/** The application as its shell sees it: who it is, where its files lie, and how it starts and ends. */
class Application extends EventEmitter implements Pick<App, Offered> {
  readonly isPackaged = options.packaged;
  readonly commandLine = commandLine;
  badgeCount = 0;
  aboutPanel: AboutPanelOptionsOptions = {};
  #name: string = description.productName;
  #paths: Partial<Record<PathName, string>> = {
    userData: layout.userData,
    downloads: downloadsFolder,
    exe: process.execPath,
    home: homedir(),
    temp: tmpdir(),
  };
  /** Set before the application loads. */
  instance: SingleInstance | undefined;
  #isReady = false;
  /**
   * While this is set, closing the last window doesn't emit `window-all-closed` or start a second
   * quit.
   */
  #isQuitting = false;
  #ready = Promise.withResolvers<void>();

  constructor() {
    super();
    mkdirSync(layout.userData, { recursive: true });
    BrowserWindow.onLastClosed = () => {
      if (this.#isQuitting) return;
      // `emit` tells whether anybody listens. With a listener the application decides what happens
      // next; without one it quits.
      const isLeftToApplication = this.emit('window-all-closed');
      if (!isLeftToApplication) this.quit();
    };
  }

  getName(): string {
    return this.#name;
  }

  setName(name: string): void {
    this.#name = name;
  }

  getVersion(): string {
    return description.version;
  }

  /** Unknown until the shell is ready. */
  getLocale(): string {
    return this.#isReady ? options.locale : '';
  }

  getAppPath(): string {
    return options.applicationFolder;
  }

  getPath(name: PathName): string {
    const path = this.#paths[name];
    // Only the five paths above are known from the start; another name throws until `setPath` has
    // given it a folder.
    if (path === undefined) throw new Error(`Failed to get '${name}' path`);
    return path;
  }

  setPath(name: PathName, path: string): void {
    if (!existsSync(path)) throw new Error(`Failed to set path: ${path} does not exist`);
    this.#paths[name] = path;
  }

  setAppUserModelId(): void {}

  setBadgeCount(count = 0): boolean {
    this.badgeCount = count;
    return true;
  }

  setAboutPanelOptions(panel: AboutPanelOptionsOptions): void {
    this.aboutPanel = panel;
  }

  showAboutPanel(): void {}

  requestSingleInstanceLock(): boolean {
    // Also taken when no instance has been set: then there is nobody to call, and the answer is
    // false.
    if (!this.instance?.take()) {
      this.instance?.callFirst();
      return false;
    }
    this.instance.onCall(() => this.emit('second-instance', {}, [], process.cwd()));
    return true;
  }

  hasSingleInstanceLock(): boolean {
    return this.instance?.isFirst === true;
  }

  releaseSingleInstanceLock(): void {
    this.instance?.release();
  }

  isReady(): boolean {
    return this.#isReady;
  }

  whenReady(): Promise<void> {
    return this.#ready.promise;
  }

  becomeReady(): void {
    this.#isReady = true;
    // Comes before the announcement, so that listeners find the keyring already selected.
    // Listeners of `ready` run within `emit`, ahead of code that awaits `whenReady`.
    selectKeyring(switches.get('password-store'));
    this.#ready.resolve();
    this.emit('ready', {}, {});
  }

  /** Each step can be refused: the quit itself, the closing of each window, and the end. Answers whether it ends. */
  quit(): boolean {
    if (this.#isRefused('before-quit')) return false;
    this.#isQuitting = true;
    // One that closes can take others along.
    for (const window of BrowserWindow.getAllWindows()) if (!window.isDestroyed()) window.close();
    // A window that refused to close is still in `open`. With one of two left the size is 1,
    // `will-quit` is not emitted, and the flag falls back to false so that a later last window
    // counts again.
    this.#isQuitting = BrowserWindow.open.size === 0 && !this.#isRefused('will-quit');
    if (this.#isQuitting) this.exit();
    return this.#isQuitting;
  }

  exit(code = 0): void {
    // Ends later than it returns, so `quit` can still answer true. The process exits even if
    // closing the browser fails, and `quit` is emitted first because nothing can listen
    // afterwards.
    void closeBrowser().finally(() => {
      this.emit('quit', {}, code);
      process.exit(code);
    });
  }

  #isRefused(step: 'before-quit' | 'will-quit'): boolean {
    // Listeners run within `emit`, so a refusal has to be made synchronously; one that follows an
    // await comes too late.
    const event = preventable({});
    this.emit(step, event);
    return event.defaultPrevented;
  }
}

export const app = new Application();
