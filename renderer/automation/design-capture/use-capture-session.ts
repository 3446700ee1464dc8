import { useEffect, useRef, useState } from 'react';
import type {
  DesignCaptureFramePreview,
  DesignCaptureSession,
} from '../../../shared/contracts/devices/design-capture.ts';
import type { DevicePreparation } from '../devices/engine/prepare-device-work.ts';
import { readFrames } from './read-frames.ts';
import { type CaptureChoice, startCapture } from './start-capture.ts';

export type LiveCapture = {
  phase: 'live' | 'ended';
  session: DesignCaptureSession;
  /** Null until the first picture arrives. */
  frame: DesignCaptureFramePreview | null;
};

type CaptureState = { phase: 'select'; failure?: unknown } | { phase: 'starting' } | LiveCapture;

/** Holds a device for as long as its screen is shown. */
export function useCaptureSession(installEngine: DevicePreparation['installEngine']) {
  const [state, setState] = useState<CaptureState>({ phase: 'select' });
  /** Aborts what the last start began. */
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);

  async function capture(choice: CaptureChoice, signal: AbortSignal): Promise<CaptureState> {
    const session = await startCapture(choice, { installEngine, signal });
    if (!session) return { phase: 'select' };

    let frame: DesignCaptureFramePreview | null = null;
    setState({ phase: 'live', session, frame });
    for await (frame of readFrames(session.sessionId, signal)) {
      if (!signal.aborted) setState({ phase: 'live', session, frame });
    }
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
      // Success and failure both end as a state.
      void capture(choice, signal)
        .catch((failure: unknown): CaptureState => ({ phase: 'select', failure }))
        .then((end) => signal.aborted || setState(end));
    },
    /** Releases the device and returns to the device choice. */
    leave: () => {
      running.current?.abort();
      setState({ phase: 'select' });
    },
  };
}
