import { type RefObject, useEffect } from 'react';
import { useLostFocus } from '../../../core/controls/focus/use-lost-focus.ts';
import type { RowList } from '../../../core/controls/rows/virtual-rows.tsx';
import { sectionsAround } from '../sections-around.ts';
import type { TreeRow } from '../tree-rows.ts';
import type { GroupedRecords } from '../visible-tree.ts';

type Options = {
  /** The record whose row is awaited, if any. */
  id: string | undefined;
  rows: readonly TreeRow[];
  records: GroupedRecords;
  list: RefObject<RowList | null>;
  /** Shows a row in spite of the search, and unfolds it if it is a section. */
  show: (rowKey: string) => void;
  focusRow: (index: number) => void;
};

/** Brings what was just written into sight, and focuses its row if nothing else has the focus. */
export function useAwaitedRow({ id, rows, records, list, show, focusRow }: Options): void {
  const index = id ? rows.findIndex(({ key }) => key === id) : -1;
  const isHidden = id !== undefined && index < 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies(show): it only changes with the search.
  useEffect(() => {
    if (isHidden) [id, ...sectionsAround(records, id)].forEach(show);
  }, [isHidden, records, id]);
  useLostFocus(index >= 0, () => {
    focusRow(index);
    const next = rows[index + 1];
    const area = list.current?.area();
    if (next?.kind !== 'add' || !list.current || !area) return;
    // The next test case is added there. A row above the ones in sight already has it below.
    if (list.current.endOf(index + 1) > area.scrollTop + area.clientHeight) list.current.reveal(next.key);
  });
}
