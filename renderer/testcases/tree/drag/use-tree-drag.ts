import type { DragEndEvent, DragMoveEvent, DragStartEvent } from '@dnd-kit/core';
import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { RowList } from '../../../core/controls/rows/virtual-rows.tsx';
import type { TestCaseSection } from '../../../core/data/test-cases/test-case-records.ts';
import type { ReorderActions } from '../tree-actions.ts';
import type { TreeRow } from '../tree-rows.ts';
import type { GroupedRecords } from '../visible-tree.ts';
import type { Dragged } from './drag-handle.tsx';
import { findSectionDrop, toSectionReorder } from './section-drop.ts';
import { findTestCaseDrop, toTestCaseReorder } from './test-case-drop.ts';
import type { DragState } from './use-drag-state.ts';

type Options = ReorderActions & {
  state: DragState;
  rows: readonly TreeRow[];
  records: GroupedRecords;
  list: RefObject<RowList | null>;
};

/** How far a pointer moves before a pressed section folds up, so that a mere click leaves the tree alone. */
const foldDistance = 4;
/** A dropped section keeps its place on screen while the tree unfolds and its new order arrives. */
const holdTime = 400;

/** Follows what is dragged over the tree and turns a drop into a new order. */
export function useTreeDrag(options: Options) {
  const { state, rows, records, list, onReorderTestCases, onReorderSections } = options;
  /**
   * The row that keeps its place on screen while others fold: until a given time, or else for one change only, as the
   * drag may scroll after that.
   */
  const anchor = useRef<{ key: string; distance: number; until?: number }>(undefined);

  useLayoutEffect(() => {
    const row = anchor.current;
    if (rows.length === 0 || !row) return;
    if (row.until === undefined) anchor.current = undefined;
    else if (performance.now() >= row.until) return;
    list.current?.hold(row.key, row.distance);
  }, [rows, list]);

  /** Folds the section and its siblings up, so that each is passed with one row. */
  function fold({ id, parentSectionId }: TestCaseSection) {
    const distance = distanceOf(list.current, id);
    anchor.current = { key: id, distance };
    return { parentId: parentSectionId || null, distance };
  }

  function start({ active, activatorEvent }: DragStartEvent): void {
    const dragged = active.data.current as Dragged;
    const isByKeyboard = activatorEvent instanceof KeyboardEvent;
    if (dragged.kind === 'testCase') state.set(dragged);
    else state.set({ ...dragged, fold: isByKeyboard ? fold(dragged.section) : undefined });
  }

  function move(event: DragMoveEvent): void {
    const drag = state.now();
    const place = list.current && locate(event, list.current);
    if (!drag || drag.releasedOn || !place || !list.current) return;
    if (drag.kind === 'testCase') {
      const tree = { rows, layout: list.current, records };
      const drop = place.isElsewhere
        ? undefined
        : findTestCaseDrop(tree, { testCase: drag.testCase, ...place });
      if (!isSame(drop, drag.drop)) state.set({ ...drag, drop });
      return;
    }
    if (!drag.fold) {
      if (Math.abs(event.delta.y) >= foldDistance) state.set({ ...drag, fold: fold(drag.section) });
      return;
    }
    const offset = place.top - list.current.startOf(list.current.indexOf(drag.section.id));
    list.current.area()?.style.setProperty('--dragged-offset', `${offset}px`);
    const drop = findSectionDrop(rows, list.current, drag.section, (place.top + place.bottom) / 2);
    if (!isSame(drop, drag.drop)) state.set({ ...drag, drop });
  }

  function drop(event: DragEndEvent): void {
    // The drag kit reports a step that scrolled the list one frame late, which may be after the drop.
    move(event);
    end(true);
  }

  function end(isDropped: boolean): void {
    const drag = state.now();
    if (!drag || drag.releasedOn) return;
    const isMoved = isDropped && drag.drop !== undefined;
    if (drag.kind === 'section' && drag.fold) {
      const place = (isMoved && drag.drop?.overKey) || drag.section.id;
      const distance = distanceOf(list.current, place);
      anchor.current = { key: drag.section.id, distance, until: performance.now() + holdTime };
    }
    list.current?.area()?.style.removeProperty('--dragged-offset');
    state.set(isMoved ? { ...drag, releasedOn: records } : null);
    if (!isMoved) return;
    if (drag.kind === 'section') {
      const reorder = drag.drop && toSectionReorder(records, drag.section, drag.drop);
      if (reorder) onReorderSections?.(reorder);
    } else {
      const reorder = drag.drop && toTestCaseReorder(records, drag.testCase, drag.drop);
      if (reorder) onReorderTestCases?.(reorder);
    }
  }

  return {
    onDragStart: start,
    onDragMove: move,
    onDragEnd: drop,
    onDragCancel: () => end(false),
  };
}

/** How far a row stands below the top of the area. */
const distanceOf = (list: RowList | null, key: string) =>
  list ? list.startOf(list.indexOf(key)) - (list.area()?.scrollTop ?? 0) : 0;

/** Where the dragged card and the pointer are, measured from the top of the list's content. */
function locate({ active, activatorEvent }: DragMoveEvent, list: RowList) {
  const area = list.area();
  const { initial, translated } = active.rect.current;
  if (!area || !initial || !translated) return undefined;
  const box = area.getBoundingClientRect();
  const toContent = (y: number) => y - box.top + area.scrollTop;
  const card = { top: toContent(translated.top), bottom: toContent(translated.bottom) };
  if (!(activatorEvent instanceof MouseEvent)) return { ...card, isElsewhere: false };

  const x = activatorEvent.clientX + translated.left - initial.left;
  const y = activatorEvent.clientY + translated.top - initial.top;
  // Above or below the area, where the pointer scrolls it, the row at that edge counts.
  const height = toContent(Math.min(Math.max(y, box.top), box.bottom - 1));
  const pointer = { height, isBesideRows: x < box.left || x > box.right };
  // Over another tree, such as the one to navigate by, a drop would mean something else.
  const treeBelow = document.elementFromPoint(x, y)?.closest('.vostrel-testcase-tree');
  return { ...card, pointer, isElsewhere: Boolean(treeBelow && !treeBelow.contains(area)) };
}

const isSame = (a: object | undefined, b: object | undefined) => JSON.stringify(a) === JSON.stringify(b);
