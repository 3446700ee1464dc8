import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { findChromium, findTestBrowser } from './find-chromium.ts';
import { ProtocolConnection, type ProtocolSession } from './protocol.ts';

export type ChromiumOptions = {
  folder: string;
  headless: boolean;
  locale: string;
  switches: string[];
  /** Opens a port through which every program of this computer can drive the pages. */
  isDriven: boolean;
};

export type PageTarget = {
  id: string;
  openerId?: string;
  session: ProtocolSession;
  /** Settles once the page is closed, by whomever. */
  closed: Promise<void>;
};

/** `bare` windows have no tab strip, a context shares nothing with the others. */
export type PagePlace = { bare?: boolean; isMinimized?: boolean; contextId?: string };

/** An address bar that nobody sees would load its own pages beside the application's. */
export const addressBarPages = 'WebUIOmniboxPopup,WebUIOmniboxAimPopup';

const alwaysGiven = [
  '--no-startup-window',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  '--disable-extensions',
  `--disable-features=${addressBarPages}`,
  // One process less to start.
  '--enable-features=NetworkServiceInProcess2',
  // Each reply reaches its page as a piece of program, which would be kept for a next time.
  '--js-flags=--no-compilation-cache',
  '--password-store=basic',
  '--use-mock-keychain',
  // Pages are opened by their file address and load their own scripts from there.
  '--allow-file-access-from-files',
  // A window that closes must not end the browser under the application.
  '--keep-alive-for-test',
  '--remote-debugging-pipe',
];

/** One running browser, which shows every window of the application. */
export class Chromium {
  readonly browser: ProtocolSession;
  /** Where a test can drive the same pages; the application itself uses the pipes. */
  readonly devtoolsAddress: Promise<string>;
  #options: ChromiumOptions;
  #process: ChildProcess;
  #claims = new Map<string, (target: PageTarget) => void>();
  #closings = new Map<string, () => void>();

  constructor(options: ChromiumOptions, onStrayPage: (target: PageTarget) => void) {
    this.#options = options;
    forbidTranslation(options.folder);
    const port = options.isDriven ? ['--remote-debugging-port=0'] : [];
    this.#process = spawn(executable(options), [...this.#switches(), ...alwaysGiven, ...port], {
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    });
    const [, , messages, output, input] = this.#process.stdio as [null, null, Readable, Writable, Readable];
    this.devtoolsAddress = new Promise((resolve) => {
      messages.on('data', (text: Buffer) => {
        const [, address] = /DevTools listening on (\S+)/.exec(text.toString()) ?? [];
        if (address) resolve(address);
      });
    });
    const connection = new ProtocolConnection(output, input);
    this.browser = connection.session();
    this.browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const session = connection.session(sessionId);
      const closed = new Promise<void>((resolve) => this.#closings.set(sessionId, resolve));
      const target = { id: targetInfo.targetId, openerId: targetInfo.openerId, session, closed };
      // The browser without windows of its own names an address only once the page goes there.
      const [awaited = ''] = targetInfo.openerId ? [] : this.#claims.keys();
      const address = targetInfo.url || awaited;
      const claim = this.#claims.get(address);
      this.#claims.delete(address);
      if (claim) claim(target);
      else if (targetInfo.type === 'page') onStrayPage(target);
      else void session.send('Runtime.runIfWaitingForDebugger');
    });
    this.browser.on('Target.detachedFromTarget', ({ sessionId }) => {
      this.#closings.get(sessionId)?.();
      this.#closings.delete(sessionId);
    });
    // The desktop shell lets its pages copy without asking.
    void this.browser.send('Browser.grantPermissions', {
      permissions: ['clipboardReadWrite', 'clipboardSanitizedWrite'],
    });
    void this.browser.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
    });
  }

  /** Opens a page, which waits at its first step so that it can be set up before it is resumed. */
  async openPage(url: string, place: PagePlace = {}): Promise<PageTarget> {
    const opened = new Promise<PageTarget>((resolve) => this.#claims.set(url, resolve));
    // A second start hands its address to the running browser; only so comes a window without a tab strip.
    if (place.bare)
      spawn(executable(this.#options), [...this.#switches(), `--app=${url}`], { stdio: 'ignore' });
    else {
      await this.browser.send('Target.createTarget', {
        url,
        newWindow: true,
        browserContextId: place.contextId,
        windowState: place.isMinimized ? 'minimized' : undefined,
      });
    }
    return opened;
  }

  /** Lets the browser write down what its pages stored, then ends it. */
  async close(): Promise<void> {
    if (this.#process.exitCode !== null || this.#process.signalCode !== null) return;
    const ended = new Promise((resolve) => this.#process.once('exit', resolve));
    const overdue = setTimeout(() => this.#process.kill('SIGKILL'), 3000);
    void this.browser.send('Browser.close');
    await ended;
    clearTimeout(overdue);
  }

  #switches(): string[] {
    const { folder, headless, locale, switches } = this.#options;
    return [
      `--user-data-dir=${folder}`,
      `--lang=${locale}`,
      `--accept-lang=${locale}`,
      ...(headless ? ['--headless=new'] : ['--test-type']),
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      ...switches,
    ];
  }
}

function executable({ isDriven }: ChromiumOptions): string {
  const path = isDriven ? findTestBrowser() : findChromium();
  if (path === undefined) throw new Error('No Chromium found; install it or name it in CHROMIUM_PATH');
  return path;
}

/** An application's window does not offer to translate itself; only a profile's settings can forbid that. */
function forbidTranslation(profile: string): void {
  const folder = join(profile, 'Default');
  const settings = join(folder, 'Preferences');
  if (existsSync(settings)) return;
  mkdirSync(folder, { recursive: true });
  writeFileSync(settings, JSON.stringify({ translate: { enabled: false } }));
}
