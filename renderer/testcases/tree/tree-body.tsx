/*
 * Flattens the visible tree into rows and draws them in a virtual list, together with folding,
 * title forms, keyboard focus and dragging. The tree, the folds and a running section drag decide
 * the rows; focus, jumps, the awaited row and the drag hooks then all work on that same array and
 * on the shared list ref. What a row needs to draw itself is gathered in one state object. Opening
 * a form from a row also reports the row to the parent, so that a search keeps it.
 */
import { DndContext } from '@dnd-kit/core';
import { memo, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { noAnnouncements } from '../../core/controls/drag/no-announcements.ts';
import { type RowList, VirtualRows } from '../../core/controls/rows/virtual-rows.tsx';
import type { TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { halfTypedFields } from '../../core/session/half-typed.ts';
import { CanDrag } from './drag/drag-handle.tsx';
import { DragPreview } from './drag/drag-preview.tsx';
import { dragStyleOf } from './drag/drag-styles.ts';
import { draggedKey, leavesSection, useDragState } from './drag/use-drag-state.ts';
import { useTreeDrag } from './drag/use-tree-drag.ts';
import { useTreeSensors } from './drag/use-tree-sensors.ts';
import { useAwaitedRow } from './focus/use-awaited-row.ts';
import { rowHeight, useRowFocus } from './focus/use-row-focus.ts';
import { useKeptPlace } from './kept-place.ts';
import { findRowKeyAction } from './row-keys.ts';
import { useTitlesRoom } from './titles/titled-project.ts';
import type { ReorderActions } from './tree-actions.ts';
import { type EmptyReason, TreeEnd } from './tree-end.tsx';
import { TreeRow, type TreeState } from './tree-row.tsx';
import { addRowKey, flattenTree, type TreeRow as TreeRowRecord } from './tree-rows.ts';
import { useKeySet } from './use-key-set.ts';
import { type SectionJump, useSectionJump } from './use-section-jump.ts';
import type { GroupedRecords, VisibleTree } from './visible-tree.ts';

type Props = Pick<TreeState, 'counts' | 'selectedIds' | 'isSelectMode' | 'isSelectionDisabled' | 'actions'> &
  ReorderActions & {
    awaitedId?: string;
    jump?: SectionJump;
    tree: VisibleTree;
    records: GroupedRecords;
    /** Under which name it is remembered how the tree was left. */
    keptAs: string;
    /** The section that is looked at, if it is only one. */
    sectionId: string | null;
    /** What was searched for. */
    term: string;
    emptyBecause: EmptyReason;
    /** Called for a row that is being written, which must stay visible during a search. */
    onWrite: (rowKey: string) => void;
  };

const estimateHeight = (row: TreeRowRecord) => {
  if (row.kind === 'add') return 30;
  return row.kind === 'testCase' && row.testCase.description ? rowHeight + 18 : rowHeight;
};

/** Rows with checkboxes show no descriptions. */
const estimateSelectHeight = () => rowHeight;

/** The free space that a section needs above it to stay in its place when the rows before it have folded up. */
const leadAbove = (rows: readonly TreeRowRecord[], key: string, distance: number) =>
  Math.max(0, distance - rows.findIndex((row) => row.key === key) * rowHeight);

/** The rows of the tree with what is open, focused and dragged among them. */
export const TreeBody = memo(function TreeBody(props: Props) {
  const { tree, records, keptAs, sectionId, term, emptyBecause, onWrite, ...others } = props;
  // What is left in choices is spread into the state of the rows below. A new prop that is not for
  // them has to be taken out here or in the line before.
  const { awaitedId, jump, onReorderTestCases, onReorderSections, ...choices } = others;
  const { actions, isSelectMode, isSelectionDisabled } = choices;
  const { t } = useTranslation();
  const list = useRef<RowList>(null);
  const endKey = addRowKey(sectionId);
  const room = useTitlesRoom();
  const { collapsed: folds, initialPlace } = useKeptPlace(keptAs, list);
  // Each search begins with all sections open, or it would hide what it has found.
  const foldOf = useCallback((id: string) => `${term}\n${id}`, [term]);
  // The search term is part of the key: section s1 is folded under "log\ns1" while "log" is
  // searched for and under "\ns1" without a search. Folding during a search therefore leaves the
  // folds of the plain tree as they were.
  const toggle = useCallback((id: string) => folds.toggleKey(foldOf(id)), [folds.toggleKey, foldOf]);
  // Read once for each mount, so that rows with unfinished titles start with their forms open.
  // Later typing does not change this set.
  const [halfTyped] = useState(() => new Set(halfTypedFields(room)));
  const forms = useKeySet(halfTyped);
  const setForm = useCallback(
    (rowKey: string, isOpen: boolean) => {
      // Only opening is reported. A row whose form has closed again stays in the results until the
      // next search.
      if (isOpen) onWrite(rowKey);
      forms.setKey(rowKey, isOpen);
    },
    [onWrite, forms.setKey],
  );
  const [drag, dragState] = useDragState(records);

  const canAdd = !isSelectMode && Boolean(actions.onAddTestCase || actions.onAddSection);
  const fold = drag?.kind === 'section' ? drag.fold : undefined;
  // Undefined means that nothing is folded for a drag, while null stands for the top level. The
  // two must not be merged, or all top-level sections would fold up without a drag.
  const foldedParent = fold?.parentId;
  const rows = useMemo(() => {
    // A section is folded by the user or because it shares the parent of the section being
    // dragged. With foldedParent null, those with a null or empty parentSectionId fold.
    const isCollapsed = ({ id, parentSectionId }: TestCaseSection) =>
      folds.keys.has(foldOf(id)) || (parentSectionId || null) === foldedParent;
    return flattenTree(tree, { isCollapsed, hasAddRows: canAdd });
  }, [tree, folds.keys, foldOf, foldedParent, canAdd]);

  const focus = useRowFocus({
    rows,
    list,
    choice: term,
    onToggle: (row) => toggle(row.key),
    findKeyAction: (row, key) => {
      // With its form open, a row answers only Enter, which leads back into the input. Its other
      // key actions rest until the form is closed.
      if (forms.keys.has(row.key)) return key === 'Enter' ? () => enterForm(row.key) : undefined;
      return findRowKeyAction(row, key, {
        actions,
        isSelectMode,
        isSelectionDisabled,
        openForm: () => setForm(row.key, true),
        toggle: () => toggle(row.key),
      });
    },
  });
  /** The user has left the form of this row and is back. */
  const enterForm = (rowKey: string) => {
    // The input can only be found while its row is drawn, which is why the keys of open forms are
    // among pinnedKeys. If there is no match, the focus stays where it is.
    const index = list.current?.indexOf(rowKey);
    list.current?.area()?.querySelector<HTMLElement>(`[data-index="${index}"] input`)?.focus();
  };
  useAwaitedRow({
    id: awaitedId,
    rows,
    records,
    list,
    // Keeps the row through a search and opens its fold. unfold is a const declared further down,
    // so show must not be called before this render has got there.
    show: (id) => {
      onWrite(id);
      unfold(id);
    },
    focusRow: focus.focusRow,
  });
  // Opens the section under the current term only.
  const unfold = useCallback((id: string) => folds.setKey(foldOf(id), false), [folds.setKey, foldOf]);
  useSectionJump({ jump, rows, records, list, isSearched: term !== '', unfold });
  const sensors = useTreeSensors(list, rows, dragState);
  const dragHandlers = useTreeDrag({
    state: dragState,
    rows,
    records,
    list,
    onReorderTestCases,
    onReorderSections,
  });
  const canDragSections = onReorderSections !== undefined;
  const canDragTestCases = onReorderTestCases !== undefined;
  // Made from booleans, so the context value stays the same object when just the identity of a
  // callback changes. During a search the parent passes neither callback, and nothing can be
  // dragged.
  const canDrag = useMemo(
    () => ({ section: canDragSections, testCase: canDragTestCases }),
    [canDragSections, canDragTestCases],
  );

  // Runs before the browser paints, so new results are not seen at the old scroll position.
  // Clearing the search does not scroll.
  useLayoutEffect(() => {
    if (term) list.current?.toTop();
  }, [term]);

  // One entry followed by its add row, as in a section with nothing in it yet. Where adding is not
  // possible there is no add row, and this stays false.
  const isEmptySection = !term && rows.length === 2 && rows[1]?.kind === 'add';
  // After the release, drag may still be set: it goes on arranging the rows and keeping the
  // dragged one pinned. Banner, preview and drop marks follow held and end at once.
  const held = drag?.releasedOn ? null : drag;
  const isLeavingSection = held !== null && leavesSection(held);
  const state: TreeState = {
    ...choices,
    currentKey: focus.currentKey,
    openForms: forms.keys,
    draggedKey: held ? draggedKey(held) : undefined,
    overKey: held?.drop?.overKey,
    targetSectionId: held?.kind === 'testCase' ? held.drop?.sectionId : undefined,
    setForm,
    onToggle: toggle,
  };

  // The end of the list offers adding only if no single section is looked at or that section is
  // folded, as its own add row is hidden then. While something is held, the list gets no focus
  // props. Automatic scrolling is limited to the list's own area and, with an x threshold of 0, to
  // up and down.
  return (
    <DndContext
      sensors={sensors}
      autoScroll={{ canScroll: (element) => element === list.current?.area(), threshold: { x: 0, y: 0.15 } }}
      accessibility={{
        announcements: noAnnouncements,
        screenReaderInstructions: { draggable: t('caseTree.dragInstructions') },
      }}
      {...dragHandlers}
    >
      <CanDrag value={canDrag}>
        <div
          className="vostrel-testcase-tree__body"
          data-leaving-section={isLeavingSection || undefined}
          data-first-entry={isEmptySection || undefined}
        >
          {isLeavingSection && (
            <div className="vostrel-testcase-tree__banner">{t('testcases.section.moveRoot')}</div>
          )}
          <VirtualRows
            {...(!held && focus.listProps)}
            listRef={list}
            rows={rows}
            estimateHeight={isSelectMode ? estimateSelectHeight : estimateHeight}
            pinnedKeys={[focus.currentKey, drag ? draggedKey(drag) : undefined, ...forms.keys]}
            renderRow={(row) => <TreeRow row={row} state={state} />}
            initialPlace={initialPlace}
            arrange={drag ? (layout) => dragStyleOf(drag, layout) : undefined}
            lead={fold && drag ? leadAbove(rows, draggedKey(drag), fold.distance) : 0}
            areaProps={{
              className: `vostrel-testcase-tree__area${held ? ' vostrel-testcase-tree__area--dragging' : ''}`,
            }}
            role="tree"
            aria-label={t('testcases.list.title')}
            aria-multiselectable={isSelectMode || undefined}
          >
            <TreeEnd
              emptyBecause={rows.length > 0 ? undefined : emptyBecause}
              canAdd={canAdd && (!sectionId || folds.keys.has(foldOf(sectionId)))}
              sectionId={sectionId}
              isFormOpen={forms.keys.has(endKey)}
              setFormOpen={(isOpen) => forms.setKey(endKey, isOpen)}
              actions={actions}
            />
          </VirtualRows>
        </div>
      </CanDrag>
      <DragPreview drag={held} records={records} />
    </DndContext>
  );
});
