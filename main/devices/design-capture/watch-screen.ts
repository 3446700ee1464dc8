import { setTimeout as wait } from 'node:timers/promises';
import { type FramePng, parseFramePng } from '../capture/parse-frame-png.ts';
import { DesignCaptureError } from './design-capture-error.ts';

const periodMs = 700;
const mostFailures = 5;

type Options = {
  renewLease: (signal: AbortSignal) => Promise<void>;
  takeScreenshot: (signal: AbortSignal) => Promise<string>;
  onFrame: (frame: FramePng) => void;
  /** Whether nobody has looked for long. */
  isAbandoned: () => boolean;
  /** Waits for the end of a period; the signal ends it early. */
  pause?: (signal: AbortSignal) => Promise<unknown>;
};

const waitForPeriod = (signal: AbortSignal) => wait(periodMs, undefined, { signal }).catch(() => {});

/** Takes a picture in every period until the signal fires; a device that fails once may come back. */
export async function watchScreen(options: Options, signal: AbortSignal): Promise<void> {
  const { pause = waitForPeriod } = options;
  let failures = 0;
  while (!signal.aborted) {
    if (options.isAbandoned()) throw new DesignCaptureError('ABANDONED');
    const period = pause(signal);
    try {
      options.onFrame(await takeFrame(options, signal));
      failures = 0;
    } catch (cause) {
      if (signal.aborted) return;
      if (cause instanceof DesignCaptureError) throw cause;
      failures += 1;
      if (failures === mostFailures) throw new DesignCaptureError('DEVICE_DISCONNECTED', { cause });
    }
    await period;
  }
}

async function takeFrame({ renewLease, takeScreenshot }: Options, signal: AbortSignal): Promise<FramePng> {
  await renewLease(signal);
  const frame = parseFramePng(await takeScreenshot(signal));
  if (!frame) throw new Error('The screenshot is no acceptable PNG');
  return frame;
}
