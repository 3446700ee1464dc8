import { useEffect, useRef } from 'react';

/**
 * Scrolls to a run that the user asked for. When a new status leaves no use for the focused button, the card takes the
 * focus: there, keys do nothing.
 */
export function useRunFocus(status: string, isSought: boolean) {
  const card = useRef<HTMLElement>(null);
  useEffect(() => {
    // In a narrow window the run is below the form.
    if (isSought) card.current?.scrollIntoView({ block: 'nearest' });
  }, [isSought]);

  const known = useRef(isSought ? undefined : status);
  useEffect(() => {
    const isNew = known.current !== status;
    known.current = status;
    // A focus that is still somewhere, as in an open dialog, stays there.
    const { activeElement, body } = document;
    const isFocusGone = activeElement === body || activeElement?.matches('[data-done]');
    if (isNew && isFocusGone) card.current?.focus({ preventScroll: true });
  }, [status]);
  return card;
}
