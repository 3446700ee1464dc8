import type { DesignCaptureFramePreview } from '../../../shared/contracts/devices/design-capture.ts';
import {
  DESIGN_CAPTURE_FRAME_POLL_MS,
  designCaptureBridge,
} from '../../core/data/computer/design-capture-bridge.ts';

/** Yields each new picture of a device's screen until the session ends or the signal fires. */
export async function* readFrames(
  sessionId: string,
  signal: AbortSignal,
): AsyncGenerator<DesignCaptureFramePreview> {
  let after = 0;
  while (!signal.aborted) {
    // A failed reading doesn't mean that the session has ended; only the reply null does.
    const reply = await designCaptureBridge.readFrame(sessionId, after).catch(() => undefined);
    if (reply?.frame) {
      after = reply.frame.seq;
      yield reply.frame;
    }
    if (reply === null || reply?.status === 'ended') return;
    await new Promise((resolve) => setTimeout(resolve, DESIGN_CAPTURE_FRAME_POLL_MS));
  }
}
