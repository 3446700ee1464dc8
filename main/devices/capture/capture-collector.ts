import { isDeepStrictEqual } from 'node:util';
import { type ElementSelector, selectorOf } from '../../../shared/contracts/devices/element-selector.ts';
import type { ScreenCapture, UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import type { InspectorMappingTarget } from '../../../shared/contracts/mobile-runs/scenario-mapping.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { InspectorError } from '../hierarchy/inspector-error.ts';
import { parseUiHierarchy } from '../hierarchy/parse-ui-hierarchy.ts';
import { describeCaptureFailure, toCaptureFailure, toInspectorError } from './capture-failure.ts';
import { copyCapture, type HeldCapture, isInTime, takeCapture } from './held-capture.ts';
import { lastingSelectorOf } from './lasting-selector.ts';
import { toScenarioTarget } from './scenario-target.ts';
import { type CaptureSessionOptions, frameKey, type ScreenFrame, ScreenReader } from './screen-reader.ts';

const longestCaptureMs = 15_000;
const longestUseMs = 10_000;
const mostTargets = 200;
const longestRole = 120;

/** Whether a capture is still good although its screen shows something else now, in the same window of the same app. */
export type ChangeRule = (before: readonly UiElement[], now: readonly UiElement[]) => boolean;

/** What an action on a capture works with. */
export type CaptureUse = {
  capture: ScreenCapture;
  signal: AbortSignal;
  /** Fails unless the screen still is the captured one. */
  revalidate: () => Promise<void>;
  /** Carries out the one operation that a capture is good for. */
  act: <Result>(operation: (signal: AbortSignal) => Promise<Result>) => Promise<Result>;
};

/**
 * Captures a device's screen, and lets a capture be used only while the screen still shows the same. One
 * operation at a time: a second one is refused rather than kept waiting.
 */
export class CaptureCollector {
  readonly #options: CaptureSessionOptions;
  readonly #screen: ScreenReader;
  #current: HeldCapture | undefined;
  #isBusy = false;
  /** Grows when a capture is given up, also one that is still being made. */
  #generation = 0;

  constructor(options: CaptureSessionOptions) {
    const { driver, deviceId, platform, timeoutMs = longestCaptureMs } = options;
    const binding = driver.getDeviceBinding();
    const isBound = binding.deviceId === deviceId && binding.platform === platform;
    const isLimited = Number.isInteger(timeoutMs) && timeoutMs >= 1 && timeoutMs <= longestCaptureMs;
    if (!isBound || !isLimited) throw new InspectorError('SESSION_REQUIRED');
    this.#options = { ...options };
    this.#screen = new ScreenReader(this.#options);
  }

  invalidate(): void {
    this.#current = undefined;
    this.#generation += 1;
  }

  async capture(deviceId: string): Promise<ScreenCapture> {
    if (deviceId !== this.#options.deviceId) throw new InspectorError('SESSION_REQUIRED');
    return this.#alone(async () => {
      this.invalidate();
      const generation = this.#generation;
      try {
        const taken = await takeCapture(this.#screen, this.#limit(longestCaptureMs));
        if (generation !== this.#generation) throw new InspectorError('STALE_CAPTURE');
        this.#current = taken;
        return copyCapture(taken.capture);
      } catch (error) {
        console.warn('[Vostrel capture]', this.#screen.stage, describeCaptureFailure(error));
        throw toCaptureFailure(error);
      }
    });
  }

  /** Fails unless the screen still is the captured one, or has only changed as the rule allows. */
  async assertCaptureCurrent(captureId: string, allowsChange?: ChangeRule): Promise<void> {
    const current = this.#current;
    if (current?.capture.captureId !== captureId || this.#isBusy) throw new InspectorError('STALE_CAPTURE');
    await this.#alone(() => this.#confirm(current, this.#limit(longestCaptureMs), allowsChange));
  }

  /** Lists the elements that scenarios can name, each looked up on the device. */
  async scenarioTargets(captureId: string, appIdentifier: string): Promise<InspectorMappingTarget[]> {
    const list = async (current: HeldCapture, signal: AbortSignal) => {
      await this.#confirm(current, signal);
      const targets: InspectorMappingTarget[] = [];
      for (const element of current.capture.elements) {
        if (targets.length === mostTargets) break;
        signal.throwIfAborted();
        this.#assertLive(current);
        const selector = lastingSelectorOf(element, appIdentifier);
        if (!selector || element.className.length > longestRole) continue;
        const found = await this.#options.driver.findElements(selector.strategy, selector.value, { signal });
        if (found.length === 1) targets.push(toScenarioTarget(element, selector, captureId));
      }
      if (targets.length === 0) throw new InspectorError('TARGET_NOT_FOUND');
      await this.#confirm(current, signal);
      return targets;
    };
    return this.#use(captureId, list, this.#lifeOf).catch(failAsInspector);
  }

  /** Makes sure that an element picked on a capture can be found on the device, and is the only one found. */
  async validateTarget(
    captureId: string,
    elementId: string,
    strategy: ElementSelector['strategy'],
  ): Promise<ElementSelector & { captureId: string; deviceId: string }> {
    return this.#use(captureId, async (current, signal) => {
      await this.#confirm(current, signal);
      const { elements, deviceId } = current.capture;
      const element = elements.find(({ id }) => id === elementId);
      if (!element) throw new InspectorError('TARGET_NOT_FOUND');
      const selector = selectorOf(element, elements);
      if (selector?.strategy !== strategy) throw new InspectorError('AMBIGUOUS_TARGET');
      const found = await this.#options.driver.findElements(strategy, selector.value, { signal });
      if (found.length !== 1) {
        throw new InspectorError(found.length === 0 ? 'TARGET_NOT_FOUND' : 'AMBIGUOUS_TARGET');
      }
      await this.#confirm(current, signal);
      return { ...selector, captureId, deviceId };
    }).catch(failAsInspector);
  }

  /** Hands the capture out for one action. Afterwards it cannot be used again, even if the action failed. */
  async consumeCurrentCapture<Result>(
    captureId: string,
    action: (use: CaptureUse) => Promise<Result>,
    allowsChange?: ChangeRule,
  ): Promise<Result> {
    return this.#use(captureId, async (current, signal) => {
      let hasActed = false;
      let lastSignal = signal;
      const revalidate = () => this.#confirm(current, signal, allowsChange);
      const act: CaptureUse['act'] = async (operation) => {
        if (hasActed) throw new InspectorError('STALE_CAPTURE');
        hasActed = true;
        await revalidate();
        lastSignal = this.#limit(longestUseMs);
        const result = await operation(lastSignal);
        lastSignal.throwIfAborted();
        return result;
      };
      try {
        await revalidate();
        const result = await action({ capture: copyCapture(current.capture), signal, revalidate, act });
        lastSignal.throwIfAborted();
        return result;
      } finally {
        this.invalidate();
      }
    });
  }

  async #alone<Result>(operation: () => Promise<Result>): Promise<Result> {
    if (this.#isBusy) throw new InspectorError('BUSY');
    this.#isBusy = true;
    try {
      return await operation();
    } finally {
      this.#isBusy = false;
    }
  }

  async #use<Result>(
    captureId: string,
    operation: (current: HeldCapture, signal: AbortSignal) => Promise<Result>,
    limit = (_: HeldCapture) => this.#limit(longestUseMs),
  ): Promise<Result> {
    const current = this.#current;
    if (current?.capture.captureId !== captureId) throw new InspectorError('STALE_CAPTURE');
    this.#assertLive(current);
    return this.#alone(() => operation(current, limit(current)));
  }

  /** Phones take up to half a second for an element, and a full screen has some 50 with a name. */
  #lifeOf = ({ monotonicExpiresAt }: HeldCapture): AbortSignal =>
    joinSignals(this.#options.signal, timeLimit(Math.max(0, monotonicExpiresAt - performance.now())));

  #limit(longestMs: number): AbortSignal {
    const { signal, timeoutMs = longestMs } = this.#options;
    return joinSignals(signal, timeLimit(Math.min(timeoutMs, longestMs)));
  }

  #assertLive(current: HeldCapture): void {
    if (this.#current !== current || !isInTime(current)) throw new InspectorError('STALE_CAPTURE');
  }

  /** Gives the capture up once the screen has changed: one that looks the same again may be another screen. */
  async #confirm(current: HeldCapture, signal: AbortSignal, allowsChange?: ChangeRule): Promise<void> {
    signal.throwIfAborted();
    this.#assertLive(current);
    const frame = await this.#screen.readFrame(signal);
    const isGood =
      frameKey(frame) === current.key ||
      (allowsChange !== undefined && (await this.#isAllowed(current.capture, frame, allowsChange)));
    if (!isGood) {
      this.invalidate();
      throw new InspectorError('STALE_CAPTURE');
    }
    await this.#screen.assertLease(signal);
    signal.throwIfAborted();
    this.#assertLive(current);
  }

  async #isAllowed(
    { elements, width, height, originX, originY, orientation }: ScreenCapture,
    { source, rect, orientation: orientationNow }: ScreenFrame,
    allowsChange: ChangeRule,
  ): Promise<boolean> {
    const isSameWindow =
      orientationNow === orientation && isDeepStrictEqual(rect, { x: originX, y: originY, width, height });
    if (!isSameWindow) return false;
    const { platform, allowSensitiveContent } = this.#options;
    return allowsChange(elements, await parseUiHierarchy(source, platform, allowSensitiveContent));
  }
}

function failAsInspector(error: unknown): never {
  throw toInspectorError(error);
}
