import { type FocusEvent, useLayoutEffect, useRef } from 'react';
import { isFocusLost } from './is-focus-lost.ts';
import { startOfDialog } from './start-of-dialog.ts';
import { successorOf } from './successor-of.ts';

const controls = 'button, a[href], input, select, textarea, [tabindex="0"]';
const controlsOf = (row: HTMLElement | undefined) =>
  row ? [row, ...row.querySelectorAll<HTMLElement>('*')].filter((element) => element.matches(controls)) : [];

/**
 * When the row that the user was at is removed, the one that takes its place gets the focus, or the last one: at the
 * same control, so that several can be removed in a row. `keys` name the rows in their order, each drawn with
 * `rowProps` of its key, unless `findRow` knows where they are.
 */
export function useNextRow(
  keys: readonly string[],
  focusWhenEmpty?: () => void,
  findRow?: (key: string) => HTMLElement | undefined,
) {
  const last = useRef<{ key: string; control: number; dialog: Element | null }>(undefined);
  /** The rows as they were while that one was still there. */
  const before = useRef(keys);
  const rows = useRef(new Map<string, HTMLElement>());
  const rowOf = (key: string) => (findRow ? findRow(key) : rows.current.get(key));

  // After each drawing, as the controls of the next row may be disabled until the removal has ended.
  useLayoutEffect(() => {
    const left = last.current;
    if (!left || keys.includes(left.key)) {
      before.current = keys;
      return;
    }
    const goOn = () => {
      if (last.current !== left) return;
      const { activeElement } = document;
      // Once a question over the list's own dialog is gone, that dialog puts the focus on its start or on itself.
      if (left.dialog && activeElement?.closest('.vostrel-closing-dialog')) return;
      const isResting = [left.dialog, startOfDialog(left.dialog)].includes(activeElement);
      if (!isFocusLost() && !isResting) {
        // Only from a dialog or a menu does the user come back to the list.
        if (!activeElement?.closest('[role="dialog"], [role="menu"]')) last.current = undefined;
        return;
      }
      const next = successorOf(left.key, before.current, keys);
      if (next === undefined) {
        focusWhenEmpty?.();
        // The control may be disabled until the removal has ended.
        if (document.activeElement !== activeElement) last.current = undefined;
        return;
      }
      const found = controlsOf(rowOf(next));
      const enabled = found.filter((control) => !control.matches(':disabled'));
      const same = found[left.control];
      (same && enabled.includes(same) ? same : enabled[0])?.focus({ preventScroll: true });
    };
    // At once, or a quick key would reach nothing.
    goOn();
    const check = () => setTimeout(goOn);
    // Nothing tells of a focus that goes with a dialog when that is taken out of the page.
    const observer = new MutationObserver(check);
    observer.observe(document.body, { childList: true, subtree: true });
    document.addEventListener('focusout', check);
    return () => {
      observer.disconnect();
      document.removeEventListener('focusout', check);
    };
  });

  return (key: string) => ({
    ref: (row: HTMLElement | null) => {
      if (row) rows.current.set(key, row);
      return () => {
        rows.current.delete(key);
      };
    },
    onFocus: ({ target }: FocusEvent<HTMLElement>) => {
      const control = controlsOf(rowOf(key)).indexOf(target);
      const dialog = target.closest('[role="dialog"]');
      // A menu of the row stands elsewhere in the page, and the control that opened it counts.
      if (control >= 0) last.current = { key, control, dialog };
    },
  });
}
