import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import type { SelectorStrategy } from '../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import {
  type ScrollDirection,
  scrollDirections,
} from '../../../shared/contracts/mobile-runs/scenario-actions.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import type { CommandOptions } from './appium-connection.ts';
import { AppiumSession } from './appium-session.ts';
import { locatorOf } from './element-locators.ts';
import { isRecord } from './is-record.ts';
import { assertAppId } from './session-capabilities.ts';
import { planSwipe, type ScreenRect } from './swipe.ts';

export type FoundElement = {
  /** The server's reference, good for this screen only. */
  id: string;
  text: string | null;
  visible: boolean;
};

const elementKey = 'element-6066-11e4-a52e-4f735466cecf';
const releaseLimitMs = 2000;

const Filled = z.string().min(1);
const AndroidPackage = z
  .string()
  .max(200)
  .regex(/^[A-Za-z][\w.]*$/);
const IosBundle = z.object({
  bundleId: z
    .string()
    .max(200)
    .regex(/^[A-Za-z0-9-]+(?:\.[A-Za-z0-9-]+)*$/),
});
const Rect = z.object({
  x: z.number(),
  y: z.number(),
  width: z.number().positive(),
  height: z.number().positive(),
});
const Orientation = z.enum(['PORTRAIT', 'LANDSCAPE']);
export type Orientation = z.infer<typeof Orientation>;

/** Drives one device through the automation server: one session, one command after another. */
export class WebDriverClient extends AppiumSession {
  async activateApp(appId: string, options?: CommandOptions): Promise<void> {
    assertAppId(appId);
    await this.#post('/appium/device/activate_app', { appId }, options);
  }

  async back(options?: CommandOptions): Promise<void> {
    if (this.getDeviceBinding().platform !== 'android') throw new Error('ANDROID_BACK_REQUIRED');
    await this.#post('/back', {}, options);
  }

  async getCurrentAppPackage(options?: CommandOptions): Promise<string> {
    if (this.getDeviceBinding().platform !== 'android') throw new Error('ANDROID_PACKAGE_REQUIRED');
    const value = await this.#post(
      '/execute/sync',
      { script: 'mobile: getCurrentPackage', args: [] },
      options,
    );
    return accept(AndroidPackage, value, 'CURRENT_PACKAGE_UNAVAILABLE');
  }

  async getCurrentIosBundleId(options?: CommandOptions): Promise<string> {
    if (this.getDeviceBinding().platform !== 'ios') throw new Error('IOS_BUNDLE_REQUIRED');
    const value = await this.#post('/execute/sync', { script: 'mobile: activeAppInfo', args: [] }, options);
    return accept(IosBundle, value, 'CURRENT_BUNDLE_UNAVAILABLE').bundleId;
  }

  async findElements(
    strategy: SelectorStrategy = 'resourceId',
    value: string,
    options?: CommandOptions,
  ): Promise<FoundElement[]> {
    const using = locatorOf(strategy);
    if (!value) return [];
    const found = await this.#post('/elements', { using, value }, options);
    if (!Array.isArray(found)) throw new Error('Invalid Appium elements response');
    return Promise.all(found.map((reference) => this.#describe(elementIdOf(reference), options)));
  }

  /** The one element that matches, if any does. */
  async findElement(
    strategy: SelectorStrategy = 'resourceId',
    value: string,
    options?: CommandOptions,
  ): Promise<FoundElement | undefined> {
    const [element, ...others] = await this.findElements(strategy, value, options);
    if (others.length > 0) throw new Error('MULTIPLE_ELEMENTS_MATCHED');
    return element;
  }

  async inputText(elementId: string, text: string, options?: CommandOptions): Promise<void> {
    await this.#post(elementPath(elementId, 'value'), { text }, options);
  }

  async tapElement(elementId: string, options?: CommandOptions): Promise<void> {
    await this.#post(elementPath(elementId, 'click'), {}, options);
  }

  async isElementEnabled(elementId: string, options?: CommandOptions): Promise<boolean> {
    return (await this.#get(elementPath(elementId, 'enabled'), options)) === true;
  }

  /** PNG, in base64. */
  async takeScreenshot(options?: CommandOptions): Promise<string> {
    return accept(Filled, await this.#get('/screenshot', options), 'Screenshot response is empty');
  }

  /** The hierarchy of everything on the screen, as XML. */
  async getPageSource(options?: CommandOptions): Promise<string> {
    return accept(Filled, await this.#get('/source', options), 'Invalid Appium page source');
  }

  async getWindowRect(options?: CommandOptions): Promise<ScreenRect> {
    return accept(Rect, await this.#get('/window/rect', options), 'Invalid Appium window rectangle');
  }

  async getOrientation(options?: CommandOptions): Promise<Orientation> {
    return accept(Orientation, await this.#get('/orientation', options), 'Invalid Appium orientation');
  }

  /** Swipes once over an element or the whole window, unless the screen turns while the swipe is planned. */
  async scroll(direction: ScrollDirection, elementId?: string, options: CommandOptions = {}): Promise<void> {
    if (!scrollDirections.includes(direction)) throw new Error('INVALID_SCROLL_DIRECTION');
    options.signal?.throwIfAborted();
    const session = this.sessionPath();
    const frame = await this.#readFrame(options);
    const rect = elementId
      ? await this.#readElementRect(elementId, options)
      : { ...frame.window, x: 0, y: 0 };
    const swipe = planSwipe(direction, rect, frame.window);
    if (!isDeepStrictEqual(await this.#readFrame(options), frame)) throw new Error('SCROLL_FRAME_CHANGED');
    options.signal?.throwIfAborted();
    try {
      await this.#post('/actions', { actions: [swipe] }, options);
    } finally {
      await this.#releaseInput(session);
    }
  }

  #get(suffix: string, options?: CommandOptions): Promise<unknown> {
    return this.request(this.sessionPath(suffix), 'GET', undefined, options);
  }

  #post(suffix: string, body: unknown, options?: CommandOptions): Promise<unknown> {
    return this.request(this.sessionPath(suffix), 'POST', body, options);
  }

  async #describe(id: string, options?: CommandOptions): Promise<FoundElement> {
    const [text, displayed] = await Promise.all([
      this.#get(elementPath(id, 'text'), options),
      this.#get(elementPath(id, 'displayed'), options),
    ]);
    return { id, text: typeof text === 'string' ? text : null, visible: displayed === true };
  }

  async #readFrame(options: CommandOptions): Promise<{ window: ScreenRect; orientation: Orientation }> {
    return { window: await this.getWindowRect(options), orientation: await this.getOrientation(options) };
  }

  async #readElementRect(elementId: string, options: CommandOptions): Promise<ScreenRect> {
    const rect = await this.#get(elementPath(elementId, 'rect'), options);
    return accept(Rect, rect, 'INVALID_SCROLL_RECTANGLE');
  }

  /** Also runs after a stop: a finger that is never lifted would turn the next tap into something else. */
  async #releaseInput(session: string): Promise<void> {
    const options = { signal: timeLimit(releaseLimitMs) };
    try {
      await this.request(`${session}/actions`, 'DELETE', undefined, options);
    } catch (cause) {
      this.distrust(session);
      throw new Error('SCROLL_INPUT_RELEASE_FAILED', { cause });
    }
  }
}

function elementPath(elementId: string, property: string): string {
  return `/element/${encodeURIComponent(elementId)}/${property}`;
}

function elementIdOf(reference: unknown): string {
  const { [elementKey]: id, ELEMENT: olderId } = isRecord(reference) ? reference : {};
  return accept(Filled, id ?? olderId, 'Invalid Appium element identifier');
}

/** What the server answers is checked before anybody relies on it. */
function accept<Result>(schema: z.ZodType<Result>, value: unknown, refusal: string): Result {
  const { success, data } = schema.safeParse(value);
  if (!success) throw new Error(refusal);
  return data;
}
