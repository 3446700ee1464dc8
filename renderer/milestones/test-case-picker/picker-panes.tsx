/*
 * Puts the sidebar with the sections beside the searchable list of test cases. Both panes report
 * clicks to the same two functions here, so a test case can be ticked in either and a jump works
 * from either. Which ones are ticked belongs to the caller; only the jump and the last test case
 * clicked are kept here.
 */
import { useState } from 'react';
import type { TestCaseHierarchySnapshot } from '../../core/data/test-cases/test-case-records.ts';
import { TestCaseSidebar } from '../../testcases/sidebar/test-case-sidebar.tsx';
import { TestCaseTreeView, type TestCaseTreeViewProps } from '../../testcases/tree/test-case-tree-view.tsx';

type Props = {
  projectId: string;
  snapshot: TestCaseHierarchySnapshot;
  selectedIds: readonly string[];
  onToggle: (testCaseId: string) => void;
  isDisabled: boolean;
};

/** The way through the sections, and the list to tick test cases in; either ticks them. */
export function PickerPanes({ projectId, snapshot, selectedIds, onToggle, isDisabled }: Props) {
  const { testCases, sections } = snapshot;
  const keptAs = `picker ${projectId}`;
  // An object rather than a bare id, so that jumping to the same section again still counts as a
  // new jump.
  const [jump, setJump] = useState({ sectionId: 'all' });
  const [focusedId, setFocusedId] = useState<string | null>(null);

  const goTo = (sectionId: string) => {
    setFocusedId(null);
    setJump({ sectionId });
  };
  const toggle = (testCaseId: string) => {
    // Neither a locked picker nor an empty id may move the mark or reach the caller.
    if (isDisabled || !testCaseId) return;
    setFocusedId(testCaseId);
    onToggle(testCaseId);
  };
  return (
    <div className="vostrel-runner-testcase-picker__panes">
      <TestCaseSidebar
        keptAs={keptAs}
        sections={sections}
        testCases={testCases}
        selectedSectionId={jump.sectionId}
        onSelectSection={goTo}
        selectedTestCaseId={focusedId}
        onSelectTestCase={toggle}
        tickedTestCaseIds={selectedIds}
      />
      <SearchedTree
        keptAs={keptAs}
        jump={jump}
        testCases={testCases}
        sections={sections}
        allSections={sections}
        currentSectionId="all"
        onSelectSection={goTo}
        onSelectTestCase={toggle}
        selectedTestCaseIds={selectedIds}
        selectMode
        selectionDisabled={isDisabled}
        stats={{
          total: testCases.length,
          sections: sections.length,
          ungrouped: testCases.filter((testCase) => !testCase.testCaseSectionId).length,
        }}
      />
    </div>
  );
}

/** The list with its search, which a jump to a section ends. */
function SearchedTree(props: TestCaseTreeViewProps) {
  const [searchText, setSearchText] = useState('');
  // Compared by identity, not by section: each jump makes a new object, so even a repeated one
  // clears the search.
  const [lastJump, setLastJump] = useState(props.jump);
  // Done while drawing and not in an effect, so the list never appears with the old search after a
  // jump. Remembering the jump first keeps this from repeating.
  if (props.jump !== lastJump) {
    setLastJump(props.jump);
    setSearchText('');
  }
  return <TestCaseTreeView {...props} searchText={searchText} onSearchChange={setSearchText} />;
}
