import { useEffect, useRef } from 'react';

/** Focuses the first control of a new view, as the control that had the focus went with the previous one. */
export function useFirstFocus<Root extends HTMLElement>() {
  const view = useRef<Root>(null);
  useEffect(() => view.current?.querySelector<HTMLElement>('[data-autofocus]')?.focus(), []);
  return view;
}
