import { useEffect, useRef } from 'react';

/**
 * Brings a run into view that was asked for, and takes the focus over from buttons that went with its last status:
 * on the card itself no key does harm.
 */
export function useRunFocus(status: string, isSought: boolean) {
  const card = useRef<HTMLElement>(null);
  useEffect(() => {
    // In a narrow window it stands below all the choices.
    if (isSought) card.current?.scrollIntoView({ block: 'nearest' });
  }, [isSought]);

  const known = useRef(isSought ? undefined : status);
  useEffect(() => {
    const isNew = known.current !== status;
    known.current = status;
    // A dialog in front keeps what it has.
    const { activeElement, body } = document;
    const isFocusGone = activeElement === body || activeElement?.matches(':disabled');
    if (isNew && isFocusGone) card.current?.focus({ preventScroll: true });
  }, [status]);
  return card;
}
