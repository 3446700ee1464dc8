import { type RefObject, useEffect, useRef } from 'react';
import type { RowList } from '../../core/controls/rows/virtual-rows.tsx';
import { sectionsAround } from './sections-around.ts';
import type { TreeRow } from './tree-rows.ts';
import type { GroupedRecords } from './visible-tree.ts';

/** Asks to scroll to a section, to the top ("all") or to what has no section ("none"). Each object counts once. */
export type SectionJump = { sectionId: string };

type Options = {
  jump: SectionJump | undefined;
  rows: readonly TreeRow[];
  records: GroupedRecords;
  list: RefObject<RowList | null>;
  /** While a search hides rows the jump waits. */
  isSearched: boolean;
  unfold: (sectionId: string) => void;
};

const topDistance = 16;

/** Scrolls to where a jump leads as soon as the row is there. */
export function useSectionJump({ jump, rows, records, list, isSearched, unfold }: Options): void {
  const done = useRef(jump);
  useEffect(() => {
    if (!jump || done.current === jump || isSearched) return;
    const { sectionId } = jump;
    const index = rows.findIndex((row) =>
      sectionId === 'none' ? row.kind === 'testCase' && row.level === 1 : row.key === sectionId,
    );
    const isFolded = index < 0 && records.sections.some(({ id }) => id === sectionId);
    if (isFolded) {
      // The effect runs again as soon as the unfolded rows are there.
      for (const id of sectionsAround(records, sectionId)) unfold(id);
      return;
    }
    done.current = jump;
    const top = sectionId === 'all' ? 0 : (list.current?.startOf(index) ?? 0) - topDistance;
    if (index >= 0 || sectionId === 'all') list.current?.area()?.scrollTo({ top, behavior: 'smooth' });
  }, [jump, rows, records, list, isSearched, unfold]);
}
