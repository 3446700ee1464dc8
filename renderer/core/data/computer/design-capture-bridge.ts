import type {
  DesignCaptureFrameReply,
  DesignCaptureSnapshotReply,
  DesignCaptureStartReply,
  DesignCaptureStartRequest,
} from '../../../../shared/contracts/devices/design-capture.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';

/** How long to wait between two readings of a live picture. */
export const DESIGN_CAPTURE_FRAME_POLL_MS = 400;

/** Shows a device's screen live and takes pictures of it for the project's designs. */
export const designCaptureBridge = {
  start: (request: DesignCaptureStartRequest): Promise<DesignCaptureStartReply> =>
    getDesktopBridge().startDesignCapture(request),
  readFrame: (sessionId: string, after: number): Promise<DesignCaptureFrameReply | null> =>
    getDesktopBridge().readDesignCaptureFrame({ sessionId, after }),
  snapshot: (sessionId: string, seq: number): Promise<DesignCaptureSnapshotReply> =>
    getDesktopBridge().snapshotDesignCapture({ sessionId, seq }),
  stop: (sessionId: string): Promise<void> => getDesktopBridge().stopDesignCapture({ sessionId }),
};

export function pngBase64ToFile(base64: string, name: string): File {
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  return new File([bytes], name, { type: 'image/png' });
}
