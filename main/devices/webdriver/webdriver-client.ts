import { setTimeout as wait } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import type { SelectorStrategy } from '../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import {
  type ScrollDirection,
  scrollDirections,
} from '../../../shared/contracts/mobile-runs/scenario-actions.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { accept } from './accept.ts';
import { AppiumCommandError } from './appium-command-error.ts';
import type { CommandOptions } from './appium-connection.ts';
import { ElementClient, elementPath, type FoundElement } from './element-client.ts';
import { assertAppId, packagesInFront, type SessionOptions } from './session-capabilities.ts';
import { planSwipe, type ScreenRect } from './swipe.ts';

const undoLimitMs = 2000;
const openingPauseMs = 200;
const longestOpeningMs = 3000;

/** Whose questions lie above all apps of an iPhone. */
const iosSystem = 'com.apple.springboard';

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
export class WebDriverClient extends ElementClient {
  override async startSession(
    appId: string,
    sessionOptions: SessionOptions = {},
    options: CommandOptions = {},
  ): Promise<void> {
    await super.startSession(appId, sessionOptions, options);
    const { 'appium:noReset': isKept, 'appium:forceAppLaunch': isRestarted } = sessionOptions;
    const isLaunched = sessionOptions['appium:autoLaunch'] !== false;
    const isAndroid = this.getDeviceBinding().platform === 'android';
    if (isAndroid && isLaunched && isKept && !isRestarted) await this.#bringForward(appId, options);
  }

  async activateApp(appId: string, options?: CommandOptions): Promise<void> {
    assertAppId(appId);
    await this.post('/appium/device/activate_app', { appId }, options);
  }

  async back(options?: CommandOptions): Promise<void> {
    if (this.getDeviceBinding().platform !== 'android') throw new Error('ANDROID_BACK_REQUIRED');
    await this.post('/back', {}, options);
  }

  async getCurrentAppPackage(options?: CommandOptions): Promise<string> {
    if (this.getDeviceBinding().platform !== 'android') throw new Error('ANDROID_PACKAGE_REQUIRED');
    const value = await this.post(
      '/execute/sync',
      { script: 'mobile: getCurrentPackage', args: [] },
      options,
    );
    return accept(AndroidPackage, value, 'CURRENT_PACKAGE_UNAVAILABLE');
  }

  async getCurrentIosBundleId(options?: CommandOptions): Promise<string> {
    if (this.getDeviceBinding().platform !== 'ios') throw new Error('IOS_BUNDLE_REQUIRED');
    const value = await this.post('/execute/sync', { script: 'mobile: activeAppInfo', args: [] }, options);
    const { bundleId } = accept(IosBundle, value, 'CURRENT_BUNDLE_UNAVAILABLE');
    return (await this.#isSystemAsking(options)) ? iosSystem : bundleId;
  }

  /**
   * Looks in a question of an iPhone's system, such as the one about notifications, which lies above the app and is no part
   * of it. Nothing else of the system is searched: no banner, no home screen.
   */
  async findInSystemQuestion(
    strategy: SelectorStrategy = 'resourceId',
    value: string,
    options: CommandOptions = {},
  ): Promise<FoundElement[]> {
    if (!value || !(await this.#isAnythingAsked(options))) return [];
    const session = this.sessionPath();
    const respectSystemAlerts = (isOn: boolean, limits: CommandOptions) =>
      this.request(`${session}/appium/settings`, 'POST', { settings: { respectSystemAlerts: isOn } }, limits);
    try {
      await respectSystemAlerts(true, options);
      const [question] = await this.search({ using: 'xpath', value: '//XCUIElementTypeAlert' }, options);
      return question ? await this.findElements(strategy, value, options, question.id) : [];
    } finally {
      // Left on, any banner would hide the app from the next command.
      await this.#undo(session, 'SYSTEM_ALERTS_NOT_LEFT', (limits) => respectSystemAlerts(false, limits));
    }
  }

  /** PNG, in base64. */
  async takeScreenshot(options?: CommandOptions): Promise<string> {
    return accept(Filled, await this.get('/screenshot', options), 'Screenshot response is empty');
  }

  /** The hierarchy of everything on the screen, as XML. */
  async getPageSource(options?: CommandOptions): Promise<string> {
    return accept(Filled, await this.get('/source', options), 'Invalid Appium page source');
  }

  async getWindowRect(options?: CommandOptions): Promise<ScreenRect> {
    return accept(Rect, await this.get('/window/rect', options), 'Invalid Appium window rectangle');
  }

  async getOrientation(options?: CommandOptions): Promise<Orientation> {
    return accept(Orientation, await this.get('/orientation', options), 'Invalid Appium orientation');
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
      await this.post('/actions', { actions: [swipe] }, options);
    } finally {
      // A finger that is never lifted would turn the next tap into something else.
      await this.#undo(session, 'SCROLL_INPUT_RELEASE_FAILED', (limits) =>
        this.request(`${session}/actions`, 'DELETE', undefined, limits),
      );
    }
  }

  /** The driver lets an Android app that runs already be, also behind another one. */
  async #bringForward(appId: string, options: CommandOptions): Promise<void> {
    const { signal } = options;
    const deadline = performance.now() + longestOpeningMs;
    let isCalled = false;
    while (performance.now() < deadline) {
      try {
        if (packagesInFront(appId).includes(await this.getCurrentAppPackage(options))) return;
        if (!isCalled) await this.activateApp(appId, options);
        isCalled = true;
      } catch {
        // While one screen takes another's place, no app may be in front. Where none is ever named, all stays as it is.
        signal?.throwIfAborted();
      }
      await wait(openingPauseMs, undefined, signal && { signal });
    }
  }

  /** The server tells of questions of the system and of the app alike; the app's own stand in its source. */
  async #isAnythingAsked(options: CommandOptions): Promise<boolean> {
    if (this.getDeviceBinding().platform !== 'ios') return false;
    try {
      return typeof (await this.get('/alert/text', options)) === 'string';
    } catch (error) {
      if (error instanceof AppiumCommandError) return false;
      throw error;
    }
  }

  /** The server names the app as the one in front although a question of the system keeps every tap from it. */
  async #isSystemAsking(options: CommandOptions = {}): Promise<boolean> {
    if (!(await this.#isAnythingAsked(options))) return false;
    const ownQuestion = '//XCUIElementTypeAlert | //XCUIElementTypeSheet';
    return (await this.search({ using: 'xpath', value: ownQuestion }, options)).length === 0;
  }

  async #readFrame(options: CommandOptions): Promise<{ window: ScreenRect; orientation: Orientation }> {
    return { window: await this.getWindowRect(options), orientation: await this.getOrientation(options) };
  }

  async #readElementRect(elementId: string, options: CommandOptions): Promise<ScreenRect> {
    const rect = await this.get(elementPath(elementId, 'rect'), options);
    return accept(Rect, rect, 'INVALID_SCROLL_RECTANGLE');
  }

  /** Also runs after a stop. What can't be undone leaves the session in doubt. */
  async #undo(
    session: string,
    refusal: string,
    undo: (limits: CommandOptions) => Promise<unknown>,
  ): Promise<void> {
    try {
      await undo({ signal: timeLimit(undoLimitMs) });
    } catch (cause) {
      this.distrust(session);
      throw new Error(refusal, { cause });
    }
  }
}
