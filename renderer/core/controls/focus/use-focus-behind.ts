import { type RefObject, useLayoutEffect, useRef } from 'react';

/** Gives the focus back to where it was before something covered the screen. */
export function useFocusBehind(screen: RefObject<HTMLElement | null>, isCovered: boolean): void {
  const last = useRef<Element>(null);
  useLayoutEffect(() => {
    const { activeElement } = document;
    if (isCovered) last.current = screen.current?.contains(activeElement) ? activeElement : null;
    else if (last.current instanceof HTMLElement) return focusOnceEnabled(last.current);
  }, [isCovered, screen]);
}

/** A control that is disabled for a moment lets the dialog around it have the focus: there, keys do no harm. */
function focusOnceEnabled(control: HTMLElement): (() => void) | undefined {
  control.focus();
  if (!control.matches(':disabled')) return undefined;
  const dialog = control.closest<HTMLElement>('[role="dialog"]');
  dialog?.focus({ preventScroll: true });
  const observer = new MutationObserver(() => {
    if (control.matches(':disabled')) return;
    observer.disconnect();
    if ([dialog, document.body].includes(document.activeElement as HTMLElement)) control.focus();
  });
  observer.observe(control, { attributeFilter: ['disabled'] });
  return () => observer.disconnect();
}
