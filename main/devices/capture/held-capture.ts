import { randomUUID } from 'node:crypto';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import { InspectorError } from '../hierarchy/inspector-error.ts';
import { parseUiHierarchy } from '../hierarchy/parse-ui-hierarchy.ts';
import { AppiumCommandError } from '../webdriver/appium-command-error.ts';
import { frameKey, type ScreenReader } from './screen-reader.ts';
import { validateCapturePng } from './validate-capture-png.ts';

/** How long a capture may be used, unless its owner says otherwise. */
const defaultValidMs = 30_000;

/** A capture with what tells whether it may still be used. */
export type HeldCapture = {
  capture: ScreenCapture;
  /** The `frameKey` of the captured screen. */
  key: string;
  monotonicExpiresAt: number;
};

/** Reads the screen before and after its picture is taken, so that picture and elements belong together. */
export async function takeCapture(screen: ScreenReader, signal: AbortSignal): Promise<HeldCapture> {
  const { driver, deviceId, platform, allowSensitiveContent } = screen.options;
  const { validMs = defaultValidMs } = screen.options;
  const frame = await screen.readFrame(signal);
  screen.stage = 'source-parse';
  const elements = await parseUiHierarchy(frame.source, platform, allowSensitiveContent);
  screen.stage = 'screenshot';
  const screenshotBase64 = await driver.takeScreenshot({ signal }).catch(async (cause) => {
    throw (await isProtected(screen, cause, signal))
      ? new InspectorError('SENSITIVE_SCREEN', { cause })
      : cause;
  });
  screen.stage = 'png-validation';
  const screenshot = validateCapturePng(screenshotBase64);
  const key = frameKey(await screen.readFrame(signal));
  screen.stage = 'frame-consistency';
  if (frameKey(frame) !== key) throw new InspectorError('FRAME_CHANGED');
  await screen.assertLease(signal);
  signal.throwIfAborted();

  const timestamp = Date.now();
  const capture = {
    captureId: randomUUID(),
    deviceId,
    timestamp,
    expiresAt: timestamp + validMs,
    screenshotBase64,
    screenshotWidth: screenshot.width,
    screenshotHeight: screenshot.height,
    width: frame.rect.width,
    height: frame.rect.height,
    originX: frame.rect.x,
    originY: frame.rect.y,
    orientation: frame.orientation,
    elements,
  };
  return { capture, key, monotonicExpiresAt: performance.now() + validMs };
}

/**
 * Whether an explored app protects its screen: Android then refuses its picture, but still tells what is on it. A device
 * that is gone tells nothing.
 */
async function isProtected(screen: ScreenReader, refusal: unknown, signal: AbortSignal): Promise<boolean> {
  if (!(screen.options.allowSensitiveContent && refusal instanceof AppiumCommandError)) return false;
  const readsOn = await screen.readFrame(signal).catch(() => undefined);
  return readsOn !== undefined;
}

/** Checks two clocks, as the computer's own can be set back. */
export function isInTime({ capture, monotonicExpiresAt }: HeldCapture): boolean {
  return Date.now() < capture.expiresAt && performance.now() < monotonicExpiresAt;
}

/** A copy that the caller may change. For large screens this is far quicker than cloning the capture as a whole. */
export function copyCapture(capture: ScreenCapture): ScreenCapture {
  const elements = capture.elements.map((element) => ({ ...element, bounds: { ...element.bounds } }));
  return { ...capture, elements };
}
