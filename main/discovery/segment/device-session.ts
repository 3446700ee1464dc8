import { setTimeout as wait } from 'node:timers/promises';
import type { ScreenCapture, UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { DISCOVERY_LIMITS } from '../../../shared/contracts/discovery/discovery-limits.ts';
import { ActionCommand } from '../../../shared/contracts/discovery/exploring/discovery-action.ts';
import type { DiscoveryCandidate } from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import type { NavigationConstraints } from '../../../shared/contracts/discovery/exploring/navigation-constraints.ts';
import { hasRiskyLabel } from '../../../shared/contracts/discovery/exploring/risky-label.ts';
import type { ScrollDirection } from '../../../shared/contracts/mobile-runs/scenario-actions.ts';
import { isTimeLimit } from '../../core/cancellation/cancellation.ts';
import type { DecodePicture } from '../../core/picture.ts';
import { CaptureCollector, type CaptureUse } from '../../devices/capture/capture-collector.ts';
import { InspectorError, type InspectorErrorCode } from '../../devices/hierarchy/inspector-error.ts';
import {
  assertAndroidSourcePackage,
  assertIosSourceBundle,
} from '../../devices/hierarchy/source-policies.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';
import { ensure, parseOrFail } from '../run/ensure.ts';
import { readForegroundApp } from '../run/foreground-app.ts';
import {
  ActionLoopGuard,
  assertActionAdmissible,
  type DeviceAction,
  type ScreenState,
  type StateHint,
} from './action-guard.ts';
import { fitScreenshot } from './fit-screenshot.ts';
import { fitsChangedScreen } from './fits-changed-screen.ts';
import { offerActions } from './offer-actions.ts';
import { type ExploredApp, listCandidates, selectorFor } from './screen-candidates.ts';
import { hashScreen } from './screen-hashes.ts';
import { keysOfTargets, placeOf } from './target-keys.ts';
import type { WaysOut } from './ways-out.ts';

const readyLimitMs = 15_000;
const readyPauseMs = 2000;
const mostAttempts = 4;
const mostMisses = 2;
/** What an action needs of an observation's time to be prepared and done. */
const preparationMs = 10_000;

type DeviceSessionOptions = ExploredApp & {
  deviceId: string;
  driver: WebDriverClient;
  signal: AbortSignal;
  decodePicture: DecodePicture;
  waysOut: WaysOut;
  /** Fails unless the run's lease allows a command on the device. */
  assertLease: (signal: AbortSignal) => Promise<void>;
};

/** A screen as the AI decides on it. */
export type DeviceObservation = ScreenState & {
  observationRef: string;
  capturedAt: number;
  expiresAt: number;
  screenKey?: string;
  imageChecksum: string;
  screenshotBase64: string;
  width: number;
  height: number;
  candidates: DiscoveryCandidate[];
  candidatesTruncated: boolean;
  navigationConstraints: NavigationConstraints;
};

type CurrentObservation = ScreenState &
  Pick<DeviceObservation, 'observationRef' | 'expiresAt' | 'candidates'> & {
    monotonicExpiresAt: number;
    targetKeys: Readonly<Record<string, string>>;
    elements: readonly UiElement[];
  };

/**
 * Sees the explored app and acts in it: on exactly the element that was observed, and only while nothing has changed that
 * matters for it. After any doubt it does nothing more.
 */
export class DiscoveryDeviceSession {
  readonly #options: DeviceSessionOptions;
  readonly #collector: CaptureCollector;
  readonly #guard: ActionLoopGuard;
  /** The places of what was chosen and had changed by itself before it could be touched, as banners do. */
  readonly #missed: string[] = [];
  #current: CurrentObservation | undefined;

  constructor(options: DeviceSessionOptions) {
    this.#options = options;
    this.#guard = new ActionLoopGuard(options.waysOut);
    const { driver, appPackage, platform, assertLease } = options;
    this.#collector = new CaptureCollector({
      ...options,
      // The AI may think for longer than somebody who looks at a capture.
      validMs: DISCOVERY_LIMITS.observationTtlMs,
      async assertLease(signal) {
        await assertLease(signal);
        ensure((await readForegroundApp(driver, { signal })) === appPackage, 'APP_BLOCKED');
      },
      // Whatever was typed is left out of what is captured, and input fields are never offered.
      allowSensitiveContent: true,
      sourcePolicy: (source) =>
        platform === 'ios'
          ? assertIosSourceBundle(source, appPackage)
          : assertAndroidSourcePackage(source, appPackage),
    });
  }

  invalidate(): void {
    this.#current = undefined;
    this.#collector.invalidate();
  }

  hasActionPreparationTime(): boolean {
    const { expiresAt = 0, monotonicExpiresAt = 0 } = this.#current ?? {};
    return expiresAt - Date.now() > preparationMs && monotonicExpiresAt - performance.now() > preparationMs;
  }

  async capture(): Promise<DeviceObservation> {
    try {
      this.#guard.assertCollectable();
      const capture = await this.#captureReady();
      return this.#observe(await fitScreenshot(capture, this.#options.decodePicture));
    } catch (error) {
      this.#guard.unknown();
      this.invalidate();
      throw toDiscoveryFailure(error);
    }
  }

  /** Fails unless the action can be carried out on the observed screen. */
  assertAction(given: ActionCommand, stateHint: StateHint): void {
    this.#admit(given, stateHint);
  }

  /** As `assertAction`, after a look at whether the device still shows that screen. */
  async prepareAction(command: ActionCommand, stateHint: StateHint): Promise<void> {
    const { action, observation } = this.#admit(command, stateHint);
    try {
      await this.#collector.assertCaptureCurrent(command.observationRef, (before, now) =>
        fitsChangedScreen(action, before, now),
      );
    } catch (error) {
      if ('elementRef' in action) this.#missed.push(placeOf(action.elementRef, observation.elements));
      throw toDiscoveryFailure(error);
    }
    this.assertAction(command, stateHint);
  }

  /** An observation is good for one action, whatever comes of it. */
  async dispatch(given: ActionCommand, stateHint: StateHint): Promise<void> {
    const { observation, action, targetKey } = this.#admit(given, stateHint);
    try {
      this.#guard.begin(observation, action, targetKey);
      await this.#collector.consumeCurrentCapture(
        observation.observationRef,
        (use) => this.#act(action, use),
        (before, now) => fitsChangedScreen(action, before, now),
      );
    } catch (error) {
      this.#guard.unknown();
      throw toDiscoveryFailure(error);
    } finally {
      this.invalidate();
    }
  }

  #admit(given: ActionCommand, stateHint: StateHint) {
    const { action, observationRef } = parseOrFail(ActionCommand, given);
    ensure(action.type !== 'BACK' || this.#options.platform !== 'ios', 'APP_BLOCKED');
    const observation = this.#current;
    const isCurrent =
      observation?.observationRef === observationRef &&
      Date.now() < observation.expiresAt &&
      performance.now() < observation.monotonicExpiresAt;
    ensure(isCurrent, 'STALE_OBSERVATION');
    assertActionAdmissible(action, stateHint, observation.candidates);
    const elementRef = 'elementRef' in action ? action.elementRef : null;
    const targetKey = elementRef && (observation.targetKeys[elementRef] ?? null);
    this.#guard.assertAllowed(observation, action, targetKey);
    return { observation, action, targetKey };
  }

  /** Waits a while for a screen that offers something: most apps show an empty one first. */
  async #captureReady(): Promise<ScreenCapture> {
    const { signal, assertLease, deviceId } = this.#options;
    let deadline = performance.now() + readyLimitMs;
    for (let attempt = 1; ; attempt += 1) {
      signal.throwIfAborted();
      await assertLease(signal);
      const isLast = () => attempt === mostAttempts || performance.now() >= deadline;
      try {
        const capture = await this.#collector.capture(deviceId);
        if (listCandidates(capture, this.#options).length > 0 || isLast()) return capture;
        this.#collector.invalidate();
      } catch (error) {
        if (isOutOfTime(error) && attempt < mostAttempts) {
          // A busy computer often needs another try, and only the lease limits how long the service may say nothing.
          await assertLease(signal);
          deadline = performance.now() + readyLimitMs;
          continue;
        }
        const maySettle =
          error instanceof InspectorError && ['FRAME_CHANGED', 'SENSITIVE_SCREEN'].includes(error.code);
        if (!maySettle || isLast()) throw error;
      }
      const leftMs = deadline - performance.now();
      ensure(leftMs > 0, 'APP_BLOCKED');
      await wait(Math.min(readyPauseMs, leftMs), undefined, { signal });
    }
  }

  #observe(capture: ScreenCapture): DeviceObservation {
    const { screenshotBase64, captureId: observationRef, timestamp } = capture;
    const { elements } = capture;
    const found = listCandidates(capture, this.#options).filter(
      ({ elementRef }) => !this.#isRestless(elementRef, elements),
    );
    const kept = found.slice(0, DISCOVERY_LIMITS.candidates);
    ensure(Buffer.byteLength(JSON.stringify(kept)) <= DISCOVERY_LIMITS.metadataBytes, 'PAYLOAD_TOO_LARGE');

    const { imageChecksum, screenKey, ...state } = hashScreen(capture, this.#options);
    this.#guard.observed(state);
    const targetKeys = keysOfTargets(found, elements, this.#options);
    const offer = offerActions(this.#guard, state, kept, targetKeys, this.#options.platform);
    const expiresAt = timestamp + DISCOVERY_LIMITS.observationTtlMs;
    this.#current = {
      observationRef,
      expiresAt,
      monotonicExpiresAt: performance.now() + Math.max(0, expiresAt - Date.now()),
      ...state,
      targetKeys,
      elements,
      candidates: structuredClone(offer.candidates),
    };
    return {
      observationRef,
      capturedAt: timestamp,
      expiresAt,
      ...state,
      ...(screenKey && { screenKey }),
      imageChecksum,
      screenshotBase64,
      width: capture.screenshotWidth,
      height: capture.screenshotHeight,
      ...offer,
      candidatesTruncated: found.length > kept.length,
    };
  }

  #isRestless(elementRef: string, elements: readonly UiElement[]): boolean {
    if (this.#missed.length < mostMisses) return false;
    const place = placeOf(elementRef, elements);
    return this.#missed.filter((missed) => missed === place).length >= mostMisses;
  }

  async #act(action: DeviceAction, use: CaptureUse): Promise<void> {
    const { driver, assertLease } = this.#options;
    if (action.type === 'BACK') return use.act((signal) => driver.back({ signal }));
    if (action.type === 'WAIT') {
      return use.act(async (signal) => {
        await wait(action.waitMs, undefined, { signal });
        await assertLease(signal);
      });
    }
    const elementId = await this.#findLive(action, use);
    await use.act((signal) =>
      action.type === 'TAP'
        ? driver.tapElement(elementId, { signal })
        : driver.scroll(action.direction.toLowerCase() as ScrollDirection, elementId, { signal }),
    );
  }

  /** The element as the device has it now, if it is still the one that was captured. */
  async #findLive(
    { type, elementRef }: Extract<DeviceAction, { elementRef: unknown }>,
    { capture, signal }: CaptureUse,
  ): Promise<string> {
    const { driver } = this.#options;
    const element = capture.elements.find(({ id }) => id === elementRef);
    const isUsable = element?.enabled && (type === 'TAP' ? element.clickable : element.scrollable);
    const selector = isUsable ? selectorFor(element, type, this.#options) : undefined;
    ensure(element !== undefined && selector !== undefined, 'STALE_OBSERVATION');
    const [live, ...others] = await driver.findElements(selector.strategy, selector.value, { signal });
    ensure(live !== undefined && others.length === 0 && live.visible, 'STALE_OBSERVATION');
    ensure(await driver.isElementEnabled(live.id, { signal }), 'STALE_OBSERVATION');
    // On iOS the live text may be a state, such as "1" of a switch. The label was compared with the screen.
    const label = this.#options.platform === 'ios' ? element.text : live.text;
    ensure(!element.text || label === element.text, 'STALE_OBSERVATION');
    ensure(!label || !hasRiskyLabel(label), 'APP_BLOCKED');
    return live.id;
  }
}

const codes: Partial<Record<InspectorErrorCode, DiscoveryErrorCode>> = {
  BUSY: 'DEVICE_BUSY',
  SENSITIVE_SCREEN: 'PRIVACY_BLOCKED',
  STALE_CAPTURE: 'STALE_OBSERVATION',
  FRAME_CHANGED: 'STALE_OBSERVATION',
  TARGET_NOT_FOUND: 'STALE_OBSERVATION',
  AMBIGUOUS_TARGET: 'STALE_OBSERVATION',
  SESSION_REQUIRED: 'APP_BLOCKED',
};

const isOutOfTime = (error: unknown): error is InspectorError =>
  error instanceof InspectorError && isTimeLimit(error.cause);

/** Whether the time for an operation has run out while the service was asked for the lease. */
const isKeptWaiting = (error: unknown) => isOutOfTime(error) && error.code === 'SESSION_REQUIRED';

function toDiscoveryFailure(error: unknown): DiscoveryContractError {
  if (error instanceof DiscoveryContractError) return error;
  if (isKeptWaiting(error)) return new DiscoveryContractError('STALE_OBSERVATION', [], { cause: error });
  const code = error instanceof InspectorError ? codes[error.code] : undefined;
  return new DiscoveryContractError(code ?? 'DEVICE_DISCONNECTED', [], { cause: error });
}
