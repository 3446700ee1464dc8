import { useCallback, useLayoutEffect, useRef } from 'react';

/** Stays the same function while the page shows, or each new one would draw every card again. */
export function useSteady<Args extends unknown[]>(action: (...args: Args) => void): (...args: Args) => void {
  const latest = useRef(action);
  useLayoutEffect(() => {
    latest.current = action;
  });
  return useCallback((...args) => latest.current(...args), []);
}
