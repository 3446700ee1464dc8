import { useCallback, useEffect, useRef, useState } from 'react';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import { type CaptureOptions, takeCapture } from './take-capture.ts';

type CaptureState =
  | { phase: 'none'; failure?: unknown }
  | { phase: 'capturing' }
  | { phase: 'captured'; capture: ScreenCapture };

type Choice = Pick<CaptureOptions, 'app' | 'device' | 'staysOpen' | 'installEngine'>;

/** Holds one capture at a time, until it expires. */
export function useInspectorCapture() {
  const [state, setState] = useState<CaptureState>({ phase: 'none' });
  /** Aborts what the last start began. */
  const attempt = useRef<AbortController>(undefined);

  const drop = useCallback((failure?: unknown) => {
    attempt.current?.abort();
    setState({ phase: 'none', failure });
  }, []);
  // Dropped even when the screen is only hidden, as the capture would be too old by the time it is back.
  useEffect(() => () => drop(), [drop]);

  const capture = state.phase === 'captured' ? state.capture : undefined;
  useEffect(() => {
    if (!capture) return;
    const timer = setTimeout(() => drop(), Math.max(0, capture.expiresAt - Date.now()));
    return () => clearTimeout(timer);
  }, [capture, drop]);

  return {
    state,
    drop,
    start: async (choice: Choice) => {
      attempt.current?.abort();
      attempt.current = new AbortController();
      const { signal } = attempt.current;
      setState({ phase: 'capturing' });
      const onCloseFailure = (failure: unknown) =>
        setState((now) => (now.phase === 'none' ? { ...now, failure } : now));
      try {
        const taken = await takeCapture({ ...choice, signal, onCloseFailure });
        if (!signal.aborted) setState(taken ? { phase: 'captured', capture: taken } : { phase: 'none' });
      } catch (failure) {
        if (!signal.aborted) drop(failure);
      }
    },
  };
}
