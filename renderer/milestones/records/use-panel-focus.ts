import { type RefObject, useEffect, useRef } from 'react';

const firstStep = '.vostrel-test-record__step-status input:not(:disabled)';

/**
 * Takes who opened the panel by keyboard to the first step as soon as it shows, and answers how to lead them back.
 * The mouse is already where it is needed.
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
    if (panel.current?.contains(document.activeElement) && cameFrom.current instanceof HTMLElement)
      cameFrom.current.focus();
  };
}
