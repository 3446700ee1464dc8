import { useEffect, useRef } from 'react';
import { announce } from './announce.ts';

/** While a user types, only the last of several quick changes is read out. */
const settledMs = 600;

/** Reads a text out whenever it becomes another one; not the one that stands there from the start. */
export function useAnnouncement(text: string | undefined): void {
  const known = useRef(text);
  useEffect(() => {
    if (text === known.current) return;
    const timer = setTimeout(() => {
      known.current = text;
      if (text) announce(text);
    }, settledMs);
    return () => clearTimeout(timer);
  }, [text]);
}
