import { type RefObject, useLayoutEffect, useRef } from 'react';
import { leadTo } from './held-focus.ts';

/** Gives the focus back to where it was before something covered the screen. */
export function useFocusBehind(screen: RefObject<HTMLElement | null>, isCovered: boolean): void {
  const last = useRef<Element>(null);
  useLayoutEffect(() => {
    const { activeElement } = document;
    if (isCovered) last.current = screen.current?.contains(activeElement) ? activeElement : null;
    else if (last.current instanceof HTMLElement) leadTo(last.current);
  }, [isCovered, screen]);
}
