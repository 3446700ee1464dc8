import { useEffect, useRef, useState } from 'react';
import type {
  DesignCaptureFramePreview,
  DesignCaptureSession,
} from '../../../shared/contracts/devices/design-capture.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { readFrames } from './read-frames.ts';
import { type CaptureChoice, startCapture, stopCapture } from './start-capture.ts';

export type LiveCapture = {
  phase: 'live' | 'ended';
  session: DesignCaptureSession;
  /** The picture on screen; none until the first has come. */
  frame: DesignCaptureFramePreview | null;
};

type CaptureState = { phase: 'select'; failure?: unknown } | { phase: 'starting' } | LiveCapture;

/** Holds a device for as long as its screen is looked at. */
export function useCaptureSession(installEngine: (device: DeviceInfo) => Promise<boolean>) {
  const [state, setState] = useState<CaptureState>({ phase: 'select' });
  /** Ends whatever the last start has begun. */
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);

  async function capture(choice: CaptureChoice, signal: AbortSignal): Promise<CaptureState> {
    const session = await startCapture(choice, { installEngine, signal });
    if (!session) return { phase: 'select' };

    const stop = () => stopCapture(session);
    signal.addEventListener('abort', stop);
    let frame: DesignCaptureFramePreview | null = null;
    setState({ phase: 'live', session, frame });
    for await (frame of readFrames(session.sessionId, signal)) {
      if (!signal.aborted) setState({ phase: 'live', session, frame });
    }
    signal.removeEventListener('abort', stop);
    return { phase: 'ended', session, frame };
  }

  return {
    state,
    start: (choice: CaptureChoice) => {
      running.current?.abort();
      const attempt = new AbortController();
      running.current = attempt;
      const { signal } = attempt;
      setState({ phase: 'starting' });
      // Both ends of it are shown.
      void capture(choice, signal)
        .catch((failure: unknown): CaptureState => ({ phase: 'select', failure }))
        .then((end) => signal.aborted || setState(end));
    },
    /** Leaves the device, and goes back to the choice of one. */
    leave: () => {
      running.current?.abort();
      setState({ phase: 'select' });
    },
  };
}
