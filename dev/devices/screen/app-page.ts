import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { findTestBrowser } from '../../shell/chromium/find-chromium.ts';
import { type AppTraits, ordinaryTraits } from './app-traits.ts';
import { describeScreen, frontAppOf, pageSource, searchedSource } from './page-source.ts';
import type { PhoneState } from './phone-state.ts';
import { readScreen, type ScreenNode } from './screen-node.ts';
import { type AppOnScreen, inUnits, type UiNode } from './ui-node.ts';

const home = pathToFileURL(join(import.meta.dirname, 'app/dalmuri.html')).href;
const viewport = { width: 390, height: 844 };

let browser: Promise<Browser> | undefined;

/** Begins with the first session: most runs of the application never open the phone. */
function openBrowser(): Promise<Browser> {
  browser ??= chromium.launch({
    executablePath: findTestBrowser(),
    args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
  });
  return browser;
}

/** The browser's own files go with it. */
export async function closeBrowser(): Promise<void> {
  await (await browser)?.close();
}

/** What `app/navigation.js` offers whoever holds the phone. */
declare const dalmuri: {
  activate(): void;
  back(): void;
  restBanner(): void;
  launch(isForgetful: boolean, asksAtStart: boolean): void;
  look(): void;
  read(): PhoneState;
  restore(state: Partial<PhoneState>): void;
  turnBanner(): void;
};

/** The screen of a phone with the sample app: a page that is tapped, typed into and scrolled. */
export class AppPage {
  /** As the session's driver was told. */
  settings: Record<string, unknown> = {};
  /** What fields claim to hold although they never took it, by their references. The focus brings out the truth. */
  readonly lostTexts = new Map<string, string>();
  readonly #app: Pick<AppOnScreen, 'platform' | 'appId'>;
  readonly #readTraits: () => AppTraits;
  readonly #page: Page;

  private constructor(app: Pick<AppOnScreen, 'platform' | 'appId'>, readTraits: () => AppTraits, page: Page) {
    this.#app = app;
    this.#readTraits = readTraits;
    this.#page = page;
  }

  static async open(
    platform: MobilePlatform,
    appId: string,
    readTraits = () => ordinaryTraits,
  ): Promise<AppPage> {
    const options = { viewport, deviceScaleFactor: 2, hasTouch: true, reducedMotion: 'reduce' } as const;
    const page = await (await openBrowser()).newPage(options);
    await page.goto(`${home}?${platform}`);
    return new AppPage({ platform, appId }, readTraits, page);
  }

  get app(): AppOnScreen {
    const tellsActions = this.settings.includeA11yActionsInPageSource === true;
    return { ...this.#app, traits: this.#readTraits(), tellsActions };
  }

  /** Starts the app anew; a forgetful one has also lost who was signed in. */
  async launch(isForgetful: boolean): Promise<void> {
    const { asksAtStart } = this.app.traits;
    await this.#page.evaluate(([forgets, asks]) => dalmuri.launch(forgets, asks), [
      isForgetful,
      asksAtStart,
    ] as const);
  }

  /** Brings the app to the front. */
  async activate(): Promise<void> {
    await this.#page.evaluate(() => dalmuri.activate());
  }

  /** Whether it was left on the way, in front or behind another app. */
  async isRunning(): Promise<boolean> {
    const { trail } = await this.readState();
    return trail.length > 1 || trail[0]?.screen !== 'welcome';
  }

  /** Nothing stays but what the app has saved. */
  async end(): Promise<void> {
    const { kept, above, regrets } = await this.readState();
    await this.restore({ kept, above, regrets });
  }

  async back(): Promise<void> {
    await this.#page.evaluate(() => dalmuri.back());
  }

  readState(): Promise<PhoneState> {
    return this.#page.evaluate(() => dalmuri.read());
  }

  async restore(state: Partial<PhoneState>): Promise<void> {
    await this.#page.evaluate((wanted) => dalmuri.restore(wanted), state);
  }

  /** The identifier of the app in front, which may be another than the sample app. */
  async readFront(): Promise<string> {
    return frontAppOf(await this.#read(), this.app);
  }

  /** What the system asks above the app. */
  readQuestion(): Promise<string | undefined> {
    return this.#page.evaluate(
      () =>
        document.querySelector<HTMLElement>('#springboard:not([hidden]) .question:not([hidden]) b')
          ?.textContent ?? undefined,
    );
  }

  async source(): Promise<string> {
    await this.#page.evaluate(() => {
      dalmuri.look();
      dalmuri.turnBanner();
    });
    return pageSource(await this.#describe(), this.app);
  }

  async screenshot(): Promise<string> {
    const picture = await this.#page.screenshot({ caret: 'hide' });
    await this.#page.evaluate(() => dalmuri.restBanner());
    return picture.toString('base64');
  }

  windowRect() {
    return inUnits({ x: 0, y: 0, ...viewport }, this.app);
  }

  /** The references of all elements that an XPath finds, on the screen or in one of its elements. */
  async find(xpath: string, scope?: UiNode): Promise<string[]> {
    const screen = await this.#describe();
    const source = searchedSource(scope ?? screen, screen, this.app);
    return this.#page.evaluate(
      ([xml = '', path = '']) => {
        const document = new DOMParser().parseFromString(xml, 'application/xml');
        const found = document.evaluate(
          path,
          document.documentElement,
          null,
          XPathResult.ORDERED_NODE_SNAPSHOT_TYPE,
        );
        return Array.from({ length: found.snapshotLength }, (_, index) => found.snapshotItem(index))
          .map((node) => (node instanceof Element ? node.getAttribute('ref') : null))
          .filter((ref) => ref !== null);
      },
      [source, xpath],
    );
  }

  /** Nothing once the element has left the screen. One of the system's question stays known whatever is respected. */
  async look(ref: string): Promise<UiNode | undefined> {
    const search = (node: UiNode): UiNode | undefined =>
      node.ref === ref ? node : node.children.map(search).find((found) => found);
    return search(await this.#describe()) ?? search(await this.#describe(true));
  }

  async tap({ ref, bounds: { x, y, width, height } }: ScreenNode): Promise<void> {
    this.lostTexts.delete(ref);
    await this.#page.touchscreen.tap(x + width / 2, y + height / 2);
  }

  /** As whoever holds the phone does. */
  async tapOn(id: string): Promise<void> {
    await this.#page.tap(`#${id}`);
  }

  async type({ ref }: ScreenNode, text: string): Promise<void> {
    await this.#page.focus(`[data-ref="${ref}"]`);
    await this.#page.keyboard.insertText(text);
  }

  async clear({ ref }: ScreenNode): Promise<void> {
    await this.#page.fill(`[data-ref="${ref}"]`, '');
  }

  /** Moves what lies under the first point as far as a finger would take it to the second. */
  async swipe(from: { x: number; y: number }, to: { x: number; y: number }): Promise<void> {
    const scale = this.windowRect().width / viewport.width;
    await this.#page.evaluate(
      ([x = 0, y = 0, across = 0, down = 0]) => {
        for (const element of document.elementsFromPoint(x, y)) element.scrollBy(across, down);
        // The app hears of it with the next picture.
        return new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
      },
      [from.x, from.y, from.x - to.x, from.y - to.y].map((length) => length / scale),
    );
  }

  /** What the system asks above the app counts as the screen only for a driver that was told to respect it. */
  async #describe(respectsSystem = this.settings.respectSystemAlerts === true): Promise<UiNode> {
    return describeScreen(await this.#read(respectsSystem), this.app);
  }

  async #read(respectsSystem = this.settings.respectSystemAlerts === true): Promise<ScreenNode> {
    const screen = await this.#page.evaluate(readScreen, this.#app.platform === 'ios' && respectsSystem);
    if (!screen) throw new Error('The app shows nothing');
    return screen;
  }
}
