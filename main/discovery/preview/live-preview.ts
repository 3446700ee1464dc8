import { randomUUID } from 'node:crypto';
import type { PreviewStage } from '../../../shared/contracts/discovery/discovery-preview.ts';
import { type Clock, systemClock } from '../run/clock.ts';
import type { PreviewOwner, PreviewSink, PreviewTelemetry } from '../run/preview-sink.ts';
import { captureForegroundScreenshot, type ForegroundOptions } from './capture-foreground.ts';

const intervalMs = 2000;
/** How long the run's own pictures are enough while it works on the device, which takes one command at a time. */
const busyIntervalMs = 6000;
const lookMs = 250;
const busyStages: (PreviewStage | null)[] = ['CAPTURING', 'ACTING', 'VERIFYING'];

/** Keeps showing the device while a run works on it. The returned function stops this after the last picture. */
export function runLivePreview(
  options: ForegroundOptions,
  sink: PreviewSink,
  clock: Clock = systemClock,
): () => Promise<void> {
  const { signal } = options;
  let isStopped = false;
  let capturing = Promise.resolve();
  let cancelNext = () => {};
  let newest = { frame: sink.shown.frame, since: clock.now() };

  const isDue = () => {
    const { stage, frame } = sink.shown;
    if (frame !== newest.frame) newest = { frame, since: clock.now() };
    const isBusy = busyStages.includes(stage);
    return clock.now() - newest.since >= (isBusy ? busyIntervalMs : intervalMs);
  };
  const schedule = () => {
    if (isStopped || signal.aborted) return;
    cancelNext = clock.after(lookMs, () => {
      if (isDue()) capturing = show().then(schedule);
      else schedule();
    });
  };
  const show = async () => {
    const capture = await captureForegroundScreenshot(options);
    if (signal.aborted) return;
    newest.since = clock.now();
    sink.liveFrame(
      capture
        ? {
            ...capture,
            purpose: 'LIVE_PREVIEW',
            observationRef: `live_${randomUUID()}`,
            capturedAt: Date.now(),
          }
        : null,
    );
  };
  signal.addEventListener('abort', () => cancelNext(), { once: true });
  schedule();
  return async () => {
    isStopped = true;
    cancelNext();
    // Cut short, it would stand in the run's records as a failure.
    await capturing;
  };
}

/** A picture of the screen that a question is about. */
export type ReviewFrame = { captureRef: string; clear: () => void };

/** Shows the user the screen for which the run needs him, until the frame is cleared. Never fails. */
export async function captureReviewFrame(
  options: ForegroundOptions,
  telemetry: PreviewTelemetry,
  owner: PreviewOwner,
): Promise<ReviewFrame | undefined> {
  const capture = await captureForegroundScreenshot(options);
  if (!capture || options.signal.aborted) return undefined;
  try {
    const sink = telemetry.open(owner, options.signal);
    const clear = () => {
      options.signal.removeEventListener('abort', clear);
      sink.close(true);
    };
    options.signal.addEventListener('abort', clear, { once: true });
    const captureRef = `review_${randomUUID()}`;
    sink.frame({ ...capture, purpose: 'USER_REVIEW', observationRef: captureRef, capturedAt: Date.now() });
    return { captureRef, clear };
  } catch {
    return undefined;
  }
}
