import { useEffect, useMemo, useRef, useState } from 'react';
import type { TestCase, TestCaseSection } from '../../../core/data/test-cases/test-case-records.ts';
import type { GroupedRecords } from '../visible-tree.ts';
import type { SectionDrop } from './section-drop.ts';
import type { TestCaseDrop } from './test-case-drop.ts';

/** What is being dragged and where it would land. */
export type Drag = (
  | { kind: 'testCase'; testCase: TestCase; drop?: TestCaseDrop }
  | {
      kind: 'section';
      section: TestCaseSection;
      drop?: SectionDrop;
      /** Set while the section and its siblings are folded up: their parent, and how far below the top of the
       * area the section stood. */
      fold?: { parentId: string | null; distance: number };
    }
) & {
  /** The records that were shown when it was dropped. */
  releasedOn?: GroupedRecords;
};

const longestWait = 300;

/** The drag as it is now; when keys come quickly the screen may still show an earlier state. */
export type DragState = { now: () => Drag | null; set: (drag: Drag | null) => void };

/** Shows a dropped row at its new place until the records have it there, or for a moment if they never do. */
export function useDragState(records: GroupedRecords): [drawn: Drag | null, state: DragState] {
  const [stored, draw] = useState<Drag | null>(null);
  const latest = useRef<Drag | null>(null);
  const state = useMemo(
    () => ({
      now: () => latest.current,
      set: (drag: Drag | null) => {
        latest.current = drag;
        draw(drag);
      },
    }),
    [],
  );
  const isReleased = stored?.releasedOn !== undefined;
  const isSettled = isReleased && stored.releasedOn !== records;

  useEffect(() => {
    if (!isReleased) return;
    const end = () => {
      // The next drag may have begun since this was drawn.
      if (state.now()?.releasedOn) state.set(null);
    };
    const timer = setTimeout(end, isSettled ? 0 : longestWait);
    return () => clearTimeout(timer);
  }, [isReleased, isSettled, state]);

  return [isSettled ? null : stored, state];
}

export const leavesSection = (drag: Drag) =>
  drag.kind === 'testCase' && drag.drop?.sectionId === null && Boolean(drag.testCase.testCaseSectionId);

export const draggedKey = (drag: Drag) => (drag.kind === 'section' ? drag.section.id : drag.testCase.id);
