import { useEffect, useRef } from 'react';

/**
 * Scrolls to a run that the user asked for, and leads there from the button that has queued it. When a new status leaves
 * no use for the focused button, the card takes the focus, too: there, keys do nothing.
 */
export function useRunFocus(status: string, isSought: boolean) {
  const card = useRef<HTMLElement>(null);
  useEffect(() => {
    // In a narrow window the run is below the form.
    if (isSought) card.current?.scrollIntoView({ block: 'nearest' });
  }, [isSought]);

  const known = useRef(isSought ? undefined : status);
  useEffect(() => {
    const isFirst = known.current === undefined;
    const isNew = known.current !== status;
    known.current = status;
    // A focus that is still somewhere, as in an open dialog, stays there.
    const { activeElement, body } = document;
    const spent = isFirst ? '[data-done], [data-loading]' : '[data-done]';
    const isFocusGone = activeElement === body || activeElement?.matches(spent);
    if (isNew && isFocusGone) card.current?.focus({ preventScroll: true });
  }, [status]);
  return card;
}
