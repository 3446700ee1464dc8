import { useCallback, useEffect, useRef } from 'react';

/** Gives the focus back to the field that lost it because the form was busy. */
export function useKeptFocus(isBusy: boolean): () => void {
  const field = useRef<Element>(null);
  useEffect(() => {
    if (isBusy || !field.current) return;
    if (document.activeElement === document.body && field.current instanceof HTMLElement)
      field.current.focus();
    field.current = null;
  }, [isBusy]);
  return useCallback(() => {
    field.current = document.activeElement;
  }, []);
}
