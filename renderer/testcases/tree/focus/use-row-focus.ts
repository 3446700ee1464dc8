import { type FocusEvent, type KeyboardEvent, type RefObject, useState } from 'react';
import { flushSync } from 'react-dom';
import { useLostFocus } from '../../../core/controls/focus/use-lost-focus.ts';
import type { RowList } from '../../../core/controls/rows/virtual-rows.tsx';

type FocusRow = { key: string; level: number; isExpanded?: boolean };

type Last = {
  key: string;
  index: number;
  choice: string;
  /** The removed row whose focus this one has taken over. */
  insteadOf?: string;
  /** It was removed, and nothing in the tree has had the focus since. */
  isGone?: boolean;
};

type Options<Row> = {
  rows: readonly Row[];
  list: RefObject<RowList | null>;
  onToggle: (row: Row) => void;
  /** What any other key does while the row itself has the focus, if anything. */
  findKeyAction: (row: Row, key: string) => (() => void) | undefined;
  /** What the rows are filtered by; when it changes, the first row is the one to begin at. */
  choice?: string;
};

const typesText = 'input:not([type="checkbox"]), textarea';

/** One row at a time takes the focus, and the arrow keys move it as in a file tree. */
export function useRowFocus<Row extends FocusRow>({
  rows,
  list,
  onToggle,
  findKeyAction,
  choice = '',
}: Options<Row>) {
  const [last, setLast] = useState<Last>({ key: '', index: 0, choice });
  const isThere = rows[last.index]?.key === last.key;
  const index = isThere ? last.index : rows.findIndex((row) => row.key === last.key);
  // The place of a row that has gone is taken by the one that followed it.
  const current = rows[index] ?? rows[last.choice === choice ? Math.min(last.index, rows.length - 1) : 0];

  // The row that had the focus was removed.
  const isLost = last.key !== '' && index < 0 && last.choice === choice;
  // If its deletion is refused the row comes back, and gets the focus back once the message is closed.
  const returned = last.isGone ? last.key : last.insteadOf;
  const back = returned ? rows.findIndex((row) => row.key === returned) : -1;
  // The refusal may come while the question still has the focus, before another row could take it over.
  if (isLost && !last.isGone) setLast({ ...last, isGone: true });
  useLostFocus(isLost || back >= 0, () => {
    if (back >= 0) focusRow(back);
    else if (current) focusRow(rows.indexOf(current), last.key);
  });

  function focusRow(target: number, insteadOf?: string): void {
    const row = rows[Math.max(0, Math.min(target, rows.length - 1))];
    if (!row) return;
    // The row has to be drawn before it can take the focus.
    flushSync(() => setLast({ key: row.key, index: rows.indexOf(row), choice, insteadOf }));
    list.current?.reveal(row.key);
    elementOf(list, rows.indexOf(row))?.focus({ preventScroll: true });
  }

  function onFocus({ target }: FocusEvent): void {
    const at = indexOfElement(target);
    const row = rows[at];
    if (!row) return;
    if (back >= 0 && row.key === last.key && !last.isGone) focusRow(back);
    else if (row.key !== current?.key || last.isGone) setLast({ key: row.key, index: at, choice });
  }

  function onKeyDown(event: KeyboardEvent): void {
    const { target, key } = event;
    const hasModifier = event.ctrlKey || event.metaKey || event.altKey || event.shiftKey;
    if (!(target instanceof HTMLElement) || event.defaultPrevented || hasModifier) return;
    const at = indexOfElement(target);
    const row = rows[at];
    if (!row || target.matches(typesText)) return;
    const isOnRow = target === elementOf(list, at);
    const action = findMove(key, at, row, isOnRow) ?? (isOnRow ? findKeyAction(row, key) : undefined);
    if (!action) return;
    event.preventDefault();
    action();
  }

  function findMove(key: string, at: number, row: Row, isOnRow: boolean): (() => void) | undefined {
    const page = Math.max(1, Math.floor((list.current?.area()?.clientHeight ?? 0) / rowHeight) - 1);
    const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1, PageDown: page, PageUp: -page };
    const ends: Record<string, number> = { Home: 0, End: rows.length - 1 };
    const target = ends[key] ?? (steps[key] === undefined ? undefined : at + steps[key]);
    if (target !== undefined) return () => focusRow(target);
    if (!isOnRow) return undefined;
    const opens = key === 'ArrowRight' && row.isExpanded !== undefined;
    if (opens) return row.isExpanded ? () => focusRow(at + 1) : () => onToggle(row);
    if (key !== 'ArrowLeft') return undefined;
    if (row.isExpanded) return () => onToggle(row);
    const parent = rows.findLastIndex((above, place) => place < at && above.level < row.level);
    return parent < 0 ? undefined : () => focusRow(parent);
  }

  return { currentKey: current?.key, focusRow, listProps: { onFocus, onKeyDown } };
}

export const rowHeight = 36;

function indexOfElement(element: Element): number {
  return Number(element.closest<HTMLElement>('[data-index]')?.dataset.index ?? -1);
}

function elementOf(list: RefObject<RowList | null>, index: number): HTMLElement | null {
  return list.current?.area()?.querySelector<HTMLElement>(`[data-index="${index}"] > *`) ?? null;
}
