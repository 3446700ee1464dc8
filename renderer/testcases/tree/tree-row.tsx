/*
 * Turns one record of the flattened tree into the component that draws it, chosen by the row's
 * kind. The shared state is narrowed here to plain flags for this row by comparing keys, and
 * actions go down unchanged.
 */
import { AddRow } from './add-row.tsx';
import { SectionNode } from './section-node.tsx';
import { TestCaseRow } from './test-case-row.tsx';
import type { RowActions } from './tree-actions.ts';
import type { TreeRow as TreeRowRecord } from './tree-rows.ts';

/** What all rows share; each picks what concerns it, so that only those rows are drawn anew. */
export type TreeState = {
  currentKey: string | undefined;
  /** Rows whose form is open. */
  openForms: ReadonlySet<string>;
  draggedKey?: string;
  overKey?: string | null;
  /** The section in which a dragged test case would land. */
  targetSectionId?: string | null;
  /**
   * Keyed by section id, which is also the key of a section's row. A section without an entry
   * shows 0.
   */
  counts: ReadonlyMap<string, number>;
  selectedIds: ReadonlySet<string>;
  isSelectMode: boolean;
  isSelectionDisabled: boolean;
  actions: RowActions;
  setForm: (rowKey: string, isOpen: boolean) => void;
  onToggle: (sectionId: string) => void;
};

export function TreeRow({ row, state }: { row: TreeRowRecord; state: TreeState }) {
  const { actions, setForm, isSelectMode } = state;
  const isCurrent = row.key === state.currentKey;
  // One set serves two kinds of form: adding in an "add" row, renaming in the others. The "add:"
  // prefix keeps the key of a section's add row apart from the section's own key.
  const isFormOpen = state.openForms.has(row.key);
  if (row.kind === 'add') return <AddRow {...{ row, isFormOpen, isCurrent, setForm }} actions={actions} />;

  const shared = {
    level: row.level,
    position: row.position,
    siblings: row.siblings,
    isCurrent,
    isRenaming: isFormOpen,
    isDragging: row.key === state.draggedKey,
    isDragOver: row.key === state.overKey,
    isSelectMode,
    actions,
    setForm,
  };
  return row.kind === 'section' ? (
    <SectionNode
      {...shared}
      section={row.section}
      testCaseCount={state.counts.get(row.key) ?? 0}
      isExpanded={row.isExpanded}
      isDropTarget={row.key === state.targetSectionId}
      onToggle={state.onToggle}
    />
  ) : (
    <TestCaseRow
      {...shared}
      testCase={row.testCase}
      isSelected={state.selectedIds.has(row.key)}
      isSelectionDisabled={state.isSelectionDisabled}
    />
  );
}
