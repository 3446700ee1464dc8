import type {
  DesignCaptureFrameReply,
  DesignCaptureSnapshotReply,
  DesignCaptureStartReply,
  DesignCaptureStartRequest,
} from '../../../../shared/contracts/devices/design-capture.ts';
import { getDesktopBridge } from '../../transport/desktop-bridge.ts';

/** How long to wait between two readings of a live picture. */
export const DESIGN_CAPTURE_FRAME_POLL_MS = 400;

/** The calls of the main process; none of them when one is missing, as a capture that began could not end. */
function findCalls() {
  const bridge = getDesktopBridge();
  if (!bridge) return null;
  const { startDesignCapture, readDesignCaptureFrame, snapshotDesignCapture, stopDesignCapture } = bridge;
  const calls = { startDesignCapture, readDesignCaptureFrame, snapshotDesignCapture, stopDesignCapture };
  return Object.values(calls).every(Boolean) ? calls : null;
}

function requireCalls() {
  const calls = findCalls();
  if (!calls) throw new Error('DESIGN_CAPTURE_UNAVAILABLE');
  return calls;
}

/** Shows a device's screen live and takes pictures of it for the project's designs. */
export const designCaptureBridge = {
  isAvailable: (): boolean => findCalls() !== null,
  start: async (request: DesignCaptureStartRequest): Promise<DesignCaptureStartReply> =>
    requireCalls().startDesignCapture(request),
  readFrame: async (sessionId: string, after: number): Promise<DesignCaptureFrameReply | null> =>
    requireCalls().readDesignCaptureFrame({ sessionId, after }),
  snapshot: async (sessionId: string, seq: number): Promise<DesignCaptureSnapshotReply> =>
    requireCalls().snapshotDesignCapture({ sessionId, seq }),
  stop: async (sessionId: string): Promise<void> => requireCalls().stopDesignCapture({ sessionId }),
};

export function pngBase64ToFile(base64: string, name: string): File {
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  return new File([bytes], name, { type: 'image/png' });
}
