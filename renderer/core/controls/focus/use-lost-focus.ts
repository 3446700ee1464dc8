import { useEffect, useRef } from 'react';
import { isFocusLost } from './is-focus-lost.ts';

/** Takes the focus when only the resting place has it or nothing, as after a dialog whose opener is gone. */
export function useLostFocus(
  isWanted: boolean,
  takeFocus: () => void,
  findRestingPlace?: () => Element | null,
): void {
  const latest = useRef({ takeFocus, findRestingPlace });
  useEffect(() => {
    latest.current = { takeFocus, findRestingPlace };
  });
  useEffect(() => {
    if (!isWanted) return;
    const check = () =>
      setTimeout(() => {
        const { takeFocus, findRestingPlace } = latest.current;
        if (isFocusLost() || document.activeElement === findRestingPlace?.()) takeFocus();
      });
    check();
    document.addEventListener('focusout', check);
    return () => document.removeEventListener('focusout', check);
  }, [isWanted]);
}
