import { type RefObject, useCallback, useLayoutEffect, useRef } from 'react';

/** Focuses a field by its name, as soon as it exists and can be used. */
export function useFieldFocus(form: RefObject<HTMLElement | null>): (name: string) => void {
  const awaited = useRef<string>(undefined);
  const lead = useCallback(() => {
    if (!awaited.current) return;
    const field = form.current?.querySelector<HTMLElement>(`[data-field="${awaited.current}"]`);
    field?.focus();
    if (field && field === document.activeElement) awaited.current = undefined;
  }, [form]);
  useLayoutEffect(lead);
  return useCallback(
    (name) => {
      awaited.current = name;
      lead();
    },
    [lead],
  );
}
