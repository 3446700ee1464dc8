/*
 * Keeps a set of keys in React state; the initial set counts on the first draw only.
 */
import { useCallback, useState } from 'react';

/** A set of row keys, with setters that keep their identity. */
export function useKeySet(initial: ReadonlySet<string> = new Set()) {
  const [keys, setKeys] = useState(initial);
  const setKey = useCallback((key: string, isIn: boolean) => {
    // Builds a new set, as React skips the redraw for one changed in place.
    setKeys((known) => new Set(isIn ? [...known, key] : [...known].filter((other) => other !== key)));
  }, []);
  const toggleKey = useCallback((key: string) => {
    setKeys(
      (known) => new Set(known.has(key) ? [...known].filter((other) => other !== key) : [...known, key]),
    );
  }, []);
  return { keys, setKey, toggleKey };
}
