/*
 * Draws the row that ends a section as a tree item and gives the buttons inside it the section's
 * id and title. The parent holds whether the form is open: a change goes up through setForm under
 * this row's key and comes back as isFormOpen. The component is memoized, so it redraws when a
 * prop or the language changes.
 */
import { type CSSProperties, memo } from 'react';
import { useTranslation } from '../../core/language/use-translation.ts';
import { AddButtons } from './add-buttons.tsx';
import type { RowActions } from './tree-actions.ts';
import type { AddRow as AddRowRecord } from './tree-rows.ts';

type Props = {
  row: AddRowRecord;
  isFormOpen: boolean;
  isCurrent: boolean;
  actions: RowActions;
  setForm: (rowKey: string, isOpen: boolean) => void;
};

/** The last row of a section, where something is added to it. */
export const AddRow = memo(function AddRow({ row, isFormOpen, isCurrent, actions, setForm }: Props) {
  const { t } = useTranslation();
  // The row and its buttons share this value, so Tab stops at them in the current row alone, while
  // the others can still be focused from code.
  const tabIndex = isCurrent ? 0 : -1;
  // What Enter does here.
  const label = t(actions.onAddTestCase ? 'testcases.list.addTestCase' : 'testcases.section.addChildTitle');
  return (
    <div
      role="treeitem"
      aria-label={`${label}: ${row.section.title}`}
      aria-level={row.level}
      tabIndex={tabIndex}
      className="vostrel-testcase-tree__row vostrel-testcase-tree__add"
      style={{ '--level': row.level } as CSSProperties}
    >
      <AddButtons
        {...actions}
        sectionId={row.section.id}
        subject={row.section.title}
        isFormOpen={isFormOpen}
        setFormOpen={(isOpen) => setForm(row.key, isOpen)}
        tabIndex={tabIndex}
      />
    </div>
  );
});
