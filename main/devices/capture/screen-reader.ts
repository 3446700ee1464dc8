import { createHash } from 'node:crypto';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { InspectorError } from '../hierarchy/inspector-error.ts';
import { withoutToasts } from '../hierarchy/without-toasts.ts';
import type { ScreenRect } from '../webdriver/swipe.ts';
import type { Orientation, WebDriverClient } from '../webdriver/webdriver-client.ts';

export type CaptureSessionOptions = {
  /** With a session that has begun. */
  driver: Pick<
    WebDriverClient,
    | 'getDeviceBinding'
    | 'getPageSource'
    | 'getWindowRect'
    | 'getOrientation'
    | 'takeScreenshot'
    | 'findElements'
  >;
  deviceId: string;
  platform: MobilePlatform;
  timeoutMs?: number;
  /** How long a capture may be used. */
  validMs?: number;
  signal?: AbortSignal;
  /** Fails once the owner may not use the device any more. */
  assertLease: (signal: AbortSignal) => Promise<void>;
  /** Fails for the page source of another app. */
  sourcePolicy?: (source: string) => void | Promise<void>;
  allowSensitiveContent?: boolean;
};

/** What a screen shows at one moment, but for its picture. */
export type ScreenFrame = { source: string; rect: ScreenRect; orientation: Orientation };

/** Equal for two frames exactly when nothing has changed between them, but for what the system says above the app. */
export function frameKey({ source, rect, orientation }: ScreenFrame): string {
  const frame = { source: withoutToasts(source), rect, orientation };
  return createHash('sha256').update(JSON.stringify(frame)).digest('hex');
}

/** Reads a screen for as long as its owner may use the device. */
export class ScreenReader {
  readonly options: CaptureSessionOptions;
  /** The step in progress, for the log of a failure. */
  stage = 'idle';

  constructor(options: CaptureSessionOptions) {
    this.options = options;
  }

  async assertLease(signal: AbortSignal): Promise<void> {
    signal.throwIfAborted();
    try {
      await raceAbort(signal, () => this.options.assertLease(signal));
    } catch (cause) {
      throw signal.aborted && cause === signal.reason
        ? new InspectorError('SESSION_REQUIRED', { cause })
        : cause;
    }
  }

  async readFrame(signal: AbortSignal): Promise<ScreenFrame> {
    const { driver, sourcePolicy } = this.options;
    this.stage = 'lease-and-package';
    await this.assertLease(signal);
    signal.throwIfAborted();
    this.stage = 'source';
    const source = await driver.getPageSource({ signal });
    this.stage = 'source-policy';
    await sourcePolicy?.(source);
    this.stage = 'window-rectangle';
    const rect = await driver.getWindowRect({ signal });
    this.stage = 'orientation';
    const orientation = await driver.getOrientation({ signal });
    return { source, rect, orientation };
  }
}
