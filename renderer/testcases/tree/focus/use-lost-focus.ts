import { useEffect, useRef } from 'react';

/** Takes the focus when it is left nowhere, as by a dialog that closes after what had opened it went away. */
export function useLostFocus(isWanted: boolean, takeFocus: () => void): void {
  const latest = useRef(takeFocus);
  useEffect(() => {
    latest.current = takeFocus;
  });
  useEffect(() => {
    if (!isWanted) return;
    const check = () => setTimeout(() => document.activeElement === document.body && latest.current());
    check();
    document.addEventListener('focusout', check);
    return () => document.removeEventListener('focusout', check);
  }, [isWanted]);
}
