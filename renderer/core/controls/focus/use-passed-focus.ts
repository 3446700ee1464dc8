import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { isFocusLost } from './is-focus-lost.ts';

/** Hands the focus on when what had it has gone with a change of `state`, as a button that did its work. */
export function usePassedFocus(state: unknown, takeFocus: () => void): void {
  const known = useRef(state);
  const pass = useEffectEvent(takeFocus);
  useLayoutEffect(() => {
    // Before it is painted, or a quick key would reach nothing.
    if (state !== known.current && isFocusLost()) pass();
    known.current = state;
  }, [state]);
}
