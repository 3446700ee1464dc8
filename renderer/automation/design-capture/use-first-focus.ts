import { useEffect, useRef } from 'react';

/** Gives the focus to what a view begins with, as the control that had it is gone with the view before. */
export function useFirstFocus<Root extends HTMLElement>() {
  const view = useRef<Root>(null);
  useEffect(() => view.current?.querySelector<HTMLElement>('[data-autofocus]')?.focus(), []);
  return view;
}
