/*
 * Turns a key pressed on a focused row into a function to run, or into undefined if the key means
 * nothing there. The kind of row is asked first, then select mode, then whether the test case is
 * still optimistic, and the edit keys come last. Nothing is done here: the caller runs the result,
 * as the key handler of useRowFocus does, which leaves the browser's default in place for
 * undefined.
 */
import { isOptimisticTestCaseId } from '../../core/data/test-cases/test-case-patch.ts';
import { testCasePath } from '../test-case-paths.ts';
import type { RowActions } from './tree-actions.ts';
import type { TreeRow } from './tree-rows.ts';

export type RowKeyOptions = {
  actions: RowActions;
  isSelectMode: boolean;
  isSelectionDisabled: boolean;
  openForm: () => void;
  toggle: () => void;
};

/** What a key does on a row that has the focus, if anything; the same as one of the row's own controls. */
export function findRowKeyAction(
  row: TreeRow,
  key: string,
  options: RowKeyOptions,
): (() => void) | undefined {
  const { actions, openForm, toggle } = options;
  const isPress = key === 'Enter' || key === ' ';
  if (row.kind === 'add') {
    if (!isPress) return undefined;
    // A section that takes no test cases directly offers its Enter and Space to adding a section
    // inside it instead.
    return actions.onAddTestCase ? openForm : () => actions.onAddSection?.(row.section.id);
  }
  // Sections are settled before select mode is looked at, so Enter and Space fold and unfold them
  // in that mode too.
  if (row.kind === 'section') {
    const { onRenameSection, onDeleteSection } = actions;
    if (isPress) return toggle;
    if (key === 'F2' && onRenameSection) return openForm;
    return key === 'Delete' && onDeleteSection ? () => onDeleteSection(row.section) : undefined;
  }
  // Select mode returns in either case, so F2 and Delete never reach the edit keys below while
  // test cases are being picked.
  if (options.isSelectMode) {
    return isPress && !options.isSelectionDisabled
      ? () => actions.onSelectTestCase?.(row.testCase.id)
      : undefined;
  }
  return isOptimisticTestCaseId(row.key) ? undefined : findEditAction(row, key, options);
}

function findEditAction(
  { testCase }: Extract<TreeRow, { kind: 'testCase' }>,
  key: string,
  { actions, openForm }: RowKeyOptions,
): (() => void) | undefined {
  const { onRenameTestCase, onDeleteTestCase, onOpenTestCaseDetailPanel, onNavigate } = actions;
  switch (key) {
    case 'Enter':
      // The detail panel goes before the page; openPage only runs when no panel handler was given.
      return () => (onOpenTestCaseDetailPanel ?? openPage)(testCase.id);
    case 'F2':
      // Without the handler this gives undefined, not an empty function, so the key counts as
      // unused.
      return onRenameTestCase && openForm;
    case 'Delete':
      return onDeleteTestCase && (() => onDeleteTestCase(testCase));
    default:
      return undefined;
  }

  function openPage(): void {
    onNavigate?.(testCasePath(testCase.projectId, testCase.id));
  }
}
