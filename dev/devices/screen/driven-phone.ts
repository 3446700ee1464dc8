import { setTimeout as wait } from 'node:timers/promises';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { AppPage } from './app-page.ts';
import type { CommandName } from './command-name.ts';
import { type CommandBody, elementCommands, screenCommands } from './commands.ts';
import type { Command, PhoneMemory } from './phone-memory.ts';
import { ServerRefusal } from './server-refusal.ts';

/** How a session begins with its app, as its capabilities say. */
export type Launch = {
  autoLaunch?: unknown;
  noReset?: unknown;
  forceAppLaunch?: unknown;
  /** Of Android phones. */
  dontStopAppOnReset?: unknown;
  shouldTerminateApp?: unknown;
  /** The packages of which one has to be in front, with commas between them; the app's own, if none are named. */
  appWaitPackage?: string;
  /** Of iPhones, in seconds. */
  waitForIdleTimeout?: number;
  settings?: Record<string, unknown>;
};

/** How often each of them waits for the app to rest. */
const searches = { getPageSource: 1, findElements: 1, findElementsFromElement: 1 };

/** A phone with the sample app, as automation drives it: one command after another. */
export class DrivenPhone {
  readonly #app: AppPage;
  readonly #memory: PhoneMemory | undefined;
  #last: Promise<unknown> = Promise.resolve();
  #endsApp = false;

  constructor(app: AppPage, memory: PhoneMemory | undefined) {
    this.#app = app;
    this.#memory = memory;
  }

  /** Shows what it showed when its last automation server ended. */
  async wake(): Promise<void> {
    await this.#app.restore(this.#memory?.state ?? {});
  }

  async beginSession(launch: Launch): Promise<void> {
    const { autoLaunch = true, noReset, forceAppLaunch, waitForIdleTimeout, settings } = launch;
    this.#endsApp = endsWithSession(launch, this.#app.app.platform);
    await this.#take({ name: 'createSession' }, async () => {
      this.#app.settings = { ...(waitForIdleTimeout !== undefined && { waitForIdleTimeout }), ...settings };
      const isKept = noReset && !forceAppLaunch;
      // On Android an app that runs already is let be, also behind another one.
      if (autoLaunch && !(isKept && this.#android && (await this.#app.isRunning()))) {
        if (isKept) await this.#app.activate();
        else await this.#app.launch(!noReset);
        if (this.#android) await this.#assertInFront(launch.appWaitPackage);
      }
      if (this.#android) this.#android.isAutomated = true;
    });
  }

  async endSession(): Promise<void> {
    await this.#take({ name: 'deleteSession' }, async () => {
      this.#assertPluggedIn();
      if (this.#endsApp) await this.#app.end();
      if (this.#android) this.#android.isAutomated = false;
    });
  }

  /** A command about an element has its reference. The signal ends with the session. */
  carryOut(name: CommandName, body: CommandBody, signal: AbortSignal, ref?: string): Promise<unknown> {
    const answer = this.#last.then(async () => {
      signal.throwIfAborted();
      this.#assertPluggedIn();
      if (this.#android?.isAutomated === false) throw new ServerRefusal(500, 'unknown error');
      if (isScreenCommand(name)) {
        return this.#take({ name }, async () => screenCommands[name](this.#app, body), signal);
      }
      const element = await this.#app.look(ref ?? '');
      if (!element) throw new ServerRefusal(404, 'stale element reference');
      const perform = async () => elementCommands[name](this.#app, element, body);
      const { id, text, children } = element.of;
      return this.#take({ name, element: id || text || children[0]?.text }, perform, signal);
    });
    this.#last = answer.catch(() => {});
    return answer;
  }

  /** Does as it is told, in the manner that a test has chosen for this command. */
  async #take<Answer>(
    command: Command,
    perform: () => Promise<Answer>,
    signal?: AbortSignal,
  ): Promise<Answer> {
    const memory = this.#memory;
    if (!memory) return perform();
    await this.#takeTouches(memory);
    memory.note(command);
    while (memory.mannerOf(command.name).hangs) await wait(20, undefined, { signal });
    const { error, lastsMs = 0 } = memory.mannerOf(command.name);
    if (error) throw new ServerRefusal(500, error);
    const doneAt = performance.now() + lastsMs + this.#restlessMs(command.name);
    const answer = await perform().finally(async () => memory.keepState(await this.#app.readState()));
    await wait(Math.max(0, doneAt - performance.now()), undefined, { signal });
    return answer;
  }

  /** For how long the driver waits for the app to rest before it goes on without that. */
  #restlessMs(name: Command['name']): number {
    const { platform, traits } = this.#app.app;
    const { waitForIdleTimeout } = this.#app.settings;
    const waits = platform === 'ios' ? { ...searches, click: 2 } : searches;
    const limitMs = Number(waitForIdleTimeout ?? (platform === 'ios' ? 10 : 10_000));
    const times = new Map(Object.entries(waits)).get(name) ?? 0;
    return traits.neverRests ? times * limitMs * (platform === 'ios' ? 1000 : 1) : 0;
  }

  async #assertInFront(awaited = this.#app.app.appId): Promise<void> {
    const front = await this.#app.readFront();
    const isAwaited = awaited.split(',').some((name) => {
      const pattern = name.trim().replaceAll('.', '\\.').replaceAll('*', '.*');
      return new RegExp(`^${pattern}$`).test(front);
    });
    if (!isAwaited) throw new ServerRefusal(500, 'session not created');
  }

  async #takeTouches(memory: PhoneMemory): Promise<void> {
    for (const touch of memory.takeTouches()) {
      if ('tap' in touch) await this.#app.tapOn(touch.tap);
      else await this.#app.restore({ ...(await this.#app.readState()), ...touch });
    }
  }

  /** Nothing of an iPhone is known to adb. */
  get #android(): PhoneMemory | undefined {
    return this.#app.app.platform === 'android' ? this.#memory : undefined;
  }

  #assertPluggedIn(): void {
    if (this.#android?.has(this.#app.app.appId) === false) throw new ServerRefusal(500, 'unknown error');
  }
}

/** Whether the driver ends the app with its session, unless it is told to let it be. */
function endsWithSession(launch: Launch, platform: MobilePlatform): boolean {
  const { noReset, dontStopAppOnReset, shouldTerminateApp } = launch;
  if (platform === 'android') return !!(noReset ? shouldTerminateApp : !dontStopAppOnReset);
  return !!(shouldTerminateApp ?? !noReset);
}

function isScreenCommand(name: CommandName): name is keyof typeof screenCommands {
  return Object.hasOwn(screenCommands, name);
}
