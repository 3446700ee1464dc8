import { type FocusEvent, useRef } from 'react';
import { useLostFocus } from './use-lost-focus.ts';

const focusable = 'button:enabled, a[href], input:enabled, select:enabled, textarea:enabled, [tabindex="0"]';

/**
 * When the row that the user was at is removed, the one that takes its place gets the focus, or the last one. `keys`
 * name the rows in their order, each drawn with `rowProps` of its key.
 */
export function useNextRow(keys: readonly string[], focusWhenEmpty?: () => void) {
  const last = useRef<{ key: string; index: number }>(undefined);
  const rows = useRef(new Map<string, HTMLElement>());
  const isLost = last.current !== undefined && !keys.includes(last.current.key);

  useLostFocus(isLost, () => {
    const next = keys[Math.min(last.current?.index ?? 0, keys.length - 1)];
    last.current = undefined;
    if (next === undefined) return focusWhenEmpty?.();
    const row = rows.current.get(next);
    const control = row?.matches(focusable) ? row : row?.querySelector<HTMLElement>(focusable);
    control?.focus();
  });

  return (key: string) => ({
    ref: (row: HTMLElement | null) => {
      if (row) rows.current.set(key, row);
      return () => {
        rows.current.delete(key);
      };
    },
    onFocus: (_event: FocusEvent) => {
      last.current = { key, index: keys.indexOf(key) };
    },
  });
}
