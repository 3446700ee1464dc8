import { type KeyboardCoordinateGetter, PointerSensor, useSensor, useSensors } from '@dnd-kit/core';
import { type RefObject, useLayoutEffect, useMemo, useRef } from 'react';
import { PromptKeyboardSensor } from '../../../core/controls/drag/prompt-keyboard-sensor.ts';
import type { RowList } from '../../../core/controls/rows/virtual-rows.tsx';
import { rowHeight } from '../focus/use-row-focus.ts';
import type { TreeRow } from '../tree-rows.ts';
import { areSiblings } from './section-drop.ts';
import { type Drag, type DragState, draggedKey } from './use-drag-state.ts';

const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 };

/** Drags by pointer from the first press of a handle on, and by keyboard from one possible place to the next. */
export function useTreeSensors(list: RefObject<RowList | null>, rows: readonly TreeRow[], state: DragState) {
  const latestRows = useRef(rows);
  useLayoutEffect(() => {
    latestRows.current = rows;
  });

  const keyboard = useMemo(() => {
    const coordinateGetter: KeyboardCoordinateGetter = (event, { context, currentCoordinates: { x, y } }) => {
      const rows = latestRows.current;
      const drag = state.now();
      const area = list.current?.area();
      const step = steps[event.code];
      if (!list.current || !area || !drag || !step) return undefined;
      event.preventDefault();
      const toContent = area.scrollTop - area.getBoundingClientRect().top;
      const { initial, translated } = context.active?.rect.current ?? {};
      // A row that was just dropped and is taken up again has been measured where it was before that.
      const isUnmoved = initial?.top === translated?.top;
      let index = isUnmoved
        ? list.current.indexOf(draggedKey(drag))
        : list.current.indexAt(y + toContent + rowHeight / 2);
      do index += step;
      while (rows[index] && !isStop(rows[index], drag));
      const row = rows[index];
      // Below the last row a test case leaves its section.
      const isBelowRows = !row && step > 0 && drag.kind === 'testCase';
      if (!row && !isBelowRows) return undefined;
      if (row) list.current.reveal(row.key);
      const height = row ? list.current.startOf(index) : list.current.endOf(rows.length - 1);
      const target = height - area.scrollTop + area.getBoundingClientRect().top;
      // A step to where the row was measured has no distance, and the drag kit would not tell of it.
      return { x, y: target === y ? target + 1 : target };
    };
    return { coordinateGetter, scrollBehavior: 'auto' as const };
  }, [list, state]);

  return useSensors(useSensor(PointerSensor), useSensor(PromptKeyboardSensor, keyboard));
}

function isStop(row: TreeRow | undefined, drag: Drag): boolean {
  if (drag.kind === 'section') return row?.kind === 'section' && areSiblings(row.section, drag.section);
  return row?.kind !== 'add';
}
