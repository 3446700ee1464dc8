import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { findTestBrowser } from '../../shell/chromium/find-chromium.ts';
import { type AppOnScreen, frontAppOf, inUnits, pageSource } from './page-source.ts';
import type { PhoneState } from './phone-state.ts';
import { readScreen, type ScreenNode } from './screen-node.ts';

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
  launch(isForgetful: boolean): void;
  look(): void;
  read(): PhoneState;
  restore(state: Partial<PhoneState>): void;
  turnBanner(): void;
};

/** The screen of a phone with the sample app: a page that is tapped, typed into and scrolled. */
export class AppPage {
  readonly app: AppOnScreen;
  readonly #page: Page;

  private constructor(app: AppOnScreen, page: Page) {
    this.app = app;
    this.#page = page;
  }

  static async open(platform: MobilePlatform, appId: string): Promise<AppPage> {
    const options = { viewport, deviceScaleFactor: 2, hasTouch: true, reducedMotion: 'reduce' } as const;
    const page = await (await openBrowser()).newPage(options);
    await page.goto(home);
    return new AppPage({ platform, appId }, page);
  }

  /** Starts the app anew; a forgetful one has also lost who was signed in. */
  async launch(isForgetful: boolean): Promise<void> {
    await this.#page.evaluate((forgets) => dalmuri.launch(forgets), isForgetful);
  }

  /** Brings the app to the front. */
  async activate(): Promise<void> {
    await this.#page.evaluate(() => dalmuri.activate());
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

  async source(): Promise<string> {
    await this.#page.evaluate(() => {
      dalmuri.look();
      dalmuri.turnBanner();
    });
    return pageSource(await this.#read(), this.app);
  }

  async screenshot(): Promise<string> {
    const picture = await this.#page.screenshot({ caret: 'hide' });
    await this.#page.evaluate(() => dalmuri.restBanner());
    return picture.toString('base64');
  }

  windowRect() {
    return inUnits({ x: 0, y: 0, ...viewport }, this.app);
  }

  /** The references of all elements that an XPath finds in the page source. */
  async find(xpath: string): Promise<string[]> {
    const source = pageSource(await this.#read(), this.app, true);
    return this.#page.evaluate(
      ([xml = '', path = '']) => {
        const document = new DOMParser().parseFromString(xml, 'application/xml');
        const found = document.evaluate(path, document, null, XPathResult.ORDERED_NODE_SNAPSHOT_TYPE);
        return Array.from({ length: found.snapshotLength }, (_, index) => found.snapshotItem(index))
          .map((node) => (node instanceof Element ? node.getAttribute('ref') : null))
          .filter((ref) => ref !== null);
      },
      [source, xpath],
    );
  }

  /** Nothing once the element has left the screen. */
  async look(ref: string): Promise<ScreenNode | undefined> {
    const search = (node: ScreenNode): ScreenNode | undefined =>
      node.ref === ref ? node : node.children.map(search).find((found) => found);
    return search(await this.#read());
  }

  async tap({ bounds: { x, y, width, height } }: ScreenNode): Promise<void> {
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

  async #read(): Promise<ScreenNode> {
    const screen = await this.#page.evaluate(readScreen);
    if (!screen) throw new Error('The app shows nothing');
    return screen;
  }
}
