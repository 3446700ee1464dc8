import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { parseFramePng } from '../../devices/capture/parse-frame-png.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';
import { readForegroundApp } from '../run/foreground-app.ts';
import type { PreviewCapture } from '../run/preview-sink.ts';

const captureLimitMs = 5000;

export type ForegroundOptions = {
  driver: WebDriverClient;
  /** Package or bundle id of the explored app. */
  appId: string;
  /** The lease's gate in front of every command on the device. */
  beforeCommand: () => Promise<void>;
  signal: AbortSignal;
};

export type Screenshot = Pick<PreviewCapture, 'screenshotBase64' | 'width' | 'height'>;

/** Shows the explored app and never another one. Nothing when it can't be shown; never fails. */
export async function captureForegroundScreenshot({
  driver,
  appId,
  beforeCommand,
  signal,
}: ForegroundOptions): Promise<Screenshot | undefined> {
  const limited = joinSignals(signal, timeLimit(captureLimitMs));
  const isInFront = async () => (await readForegroundApp(driver, { signal: limited })) === appId;
  try {
    return await raceAbort(limited, async () => {
      await beforeCommand();
      limited.throwIfAborted();
      if (!(await isInFront())) return undefined;
      const frame = parseFramePng(await driver.takeScreenshot({ signal: limited }));
      // Another app may have come to the front while the picture was taken.
      if (!frame || !(await isInFront())) return undefined;
      const { pngBase64: screenshotBase64, width, height } = frame;
      return { screenshotBase64, width, height };
    });
  } catch {
    return undefined;
  }
}
