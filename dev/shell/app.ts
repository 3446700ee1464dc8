import { EventEmitter } from 'node:events';
import { mkdirSync, readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import type { AboutPanelOptionsOptions, App } from 'electron';
import { closeBrowser } from './browser.ts';
import { BrowserWindow } from './browser-window.ts';
import { downloadsFolder } from './downloads.ts';
import { options } from './options.ts';
import { preventable } from './preventable-event.ts';
import { profileLayout } from './profile-layout.ts';
import type { SingleInstance } from './single-instance.ts';

type Offered =
  | 'isPackaged'
  | 'badgeCount'
  | 'setBadgeCount'
  | 'getName'
  | 'setName'
  | 'getVersion'
  | 'getLocale'
  | 'getPath'
  | 'getAppPath'
  | 'setAppUserModelId'
  | 'requestSingleInstanceLock'
  | 'isReady'
  | 'whenReady'
  | 'quit'
  | 'exit'
  | 'setAboutPanelOptions'
  | 'showAboutPanel';

type PathName = Parameters<App['getPath']>[0];

const layout = profileLayout(options.profile);
const description = JSON.parse(readFileSync(join(options.applicationFolder, 'package.json'), 'utf8'));

/** The application as its shell sees it: who it is, where its files lie, and how it starts and ends. */
class Application extends EventEmitter implements Pick<App, Offered> {
  readonly isPackaged = options.packaged;
  badgeCount = 0;
  aboutPanel: AboutPanelOptionsOptions = {};
  #name: string = description.productName;
  /** Set before the application loads. */
  instance: SingleInstance | undefined;
  #isReady = false;
  #ready = Promise.withResolvers<void>();

  constructor() {
    super();
    mkdirSync(layout.userData, { recursive: true });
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

  getLocale(): string {
    return options.locale;
  }

  getAppPath(): string {
    return options.applicationFolder;
  }

  getPath(name: PathName): string {
    const paths: Partial<Record<PathName, string>> = {
      userData: layout.userData,
      downloads: downloadsFolder,
      exe: process.execPath,
      home: homedir(),
      temp: tmpdir(),
    };
    const path = paths[name];
    if (path === undefined) throw new Error(`Failed to get '${name}' path`);
    return path;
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
    if (!this.instance?.isFirst) {
      this.instance?.callFirst();
      return false;
    }
    this.instance.onCall(() => this.emit('second-instance', {}, [], process.cwd()));
    return true;
  }

  isReady(): boolean {
    return this.#isReady;
  }

  whenReady(): Promise<void> {
    return this.#ready.promise;
  }

  becomeReady(): void {
    this.#isReady = true;
    this.#ready.resolve();
    this.emit('ready', {}, {});
  }

  /** Each step can be refused: the quit itself, the closing of each window, and the end. */
  quit(): void {
    if (this.#isRefused('before-quit')) return;
    const windows = BrowserWindow.getAllWindows();
    for (const window of windows) window.close();
    if (BrowserWindow.open.size > 0) return;
    if (windows.length > 0) this.emit('window-all-closed');
    if (!this.#isRefused('will-quit')) this.exit();
  }

  exit(code = 0): void {
    void closeBrowser().finally(() => {
      this.emit('quit', {}, code);
      process.exit(code);
    });
  }

  #isRefused(step: 'before-quit' | 'will-quit'): boolean {
    const event = preventable({});
    this.emit(step, event);
    return event.defaultPrevented;
  }
}

export const app = new Application();
