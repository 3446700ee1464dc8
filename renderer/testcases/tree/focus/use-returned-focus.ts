import { useEffect, useRef } from 'react';

/** Gives the focus back to an element when a form inside its row has closed and left it nowhere. */
export function useReturnedFocus<Target extends HTMLElement>(isFormOpen: boolean) {
  const target = useRef<Target>(null);
  const wasOpen = useRef(isFormOpen);
  useEffect(() => {
    if (wasOpen.current && !isFormOpen && document.activeElement === document.body) target.current?.focus();
    wasOpen.current = isFormOpen;
  }, [isFormOpen]);
  return target;
}
