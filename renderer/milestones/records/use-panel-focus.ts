import { type RefObject, useEffect, useRef } from 'react';
import { isFocusLost } from '../../core/controls/focus/is-focus-lost.ts';

const firstStep = '.vostrel-test-record__step-status input:not(:disabled)';

/**
 * Moves the focus to the first step when the panel was opened by keyboard. The answer gives it back to what it was
 * opened from, once the panel is closed.
 */
export function usePanelFocus(panel: RefObject<HTMLElement | null>, testCaseId: string): () => void {
  const cameFrom = useRef<Element>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each test case is entered anew.
  useEffect(() => {
    panel.current?.scrollTo({ top: 0 });
    const opener = document.activeElement;
    if (panel.current?.contains(opener)) return undefined;
    cameFrom.current = opener;
    if (!panel.current || !opener?.matches(':focus-visible')) return undefined;
    const { current } = panel;
    current.focus({ preventScroll: true });
    const enter = () => {
      const field = current.querySelector<HTMLElement>(firstStep);
      if (!field) return;
      observer.disconnect();
      if (document.activeElement === current) field.focus();
    };
    const observer = new MutationObserver(enter);
    observer.observe(current, { childList: true, subtree: true });
    enter();
    return () => observer.disconnect();
  }, [panel, testCaseId]);

  return () => {
    const opener = cameFrom.current;
    if (!(opener instanceof HTMLElement)) return;
    if (isFocusLost()) opener.focus();
    // A question about a half-written memo covers the page until it closes, which it does next.
    else setTimeout(() => isFocusLost() && opener.focus());
  };
}
