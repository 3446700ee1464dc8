import { useRef, useState } from 'react';
import { useHierarchyWithPendingMoves } from '../../core/data/test-cases/pending-moves.ts';
import { isOptimisticTestCaseId } from '../../core/data/test-cases/test-case-patch.ts';
import type { TestCase } from '../../core/data/test-cases/test-case-records.ts';
import { useTestCaseEditorSnapshot } from '../../core/data/test-cases/test-cases.ts';
import { TestCaseSidebar } from '../sidebar/test-case-sidebar.tsx';
import { testCasePath, testCasesPath } from '../test-case-paths.ts';
import { TestCaseTreeView, type TestCaseTreeViewProps } from '../tree/test-case-tree-view.tsx';
import { LoadFailure } from './load-failure.tsx';
import { TestCaseDetailDrawer } from './test-case-detail-drawer.tsx';
import type { TestCaseRun } from './test-case-run.ts';
import './test-case-pages.css';
import { useIsNarrow } from '../../core/controls/pages/use-is-narrow.ts';
import { useLostTreeTitles } from '../tree/titles/use-lost-tree-titles.ts';
import { useAwaitedRecord } from './use-awaited-record.ts';
import { type Selection, useLivingSelection } from './use-living-selection.ts';
import { useSectionActions } from './use-section-actions.tsx';
import { useTestCaseActions } from './use-test-case-actions.ts';

export type TestCasesPageProps = TestCaseRun &
  Selection & {
    /** Receives an in-app path. */
    navigate: (path: string) => void;
    /** Without it editing navigates to the test case's edit path. */
    onEditTestCase?: (testCase: TestCase) => unknown;
    readOnly?: boolean;
    /** Offers to draft and analyse test cases by AI; `navigate` must lead to these screens then. */
    enableAiActions?: boolean;
    /** Takes the height of its parent and scrolls inside itself. */
    fillHeight?: boolean;
  };

/** From this width on the details stand beside the list instead of over it. */
const widthForPanel = 1280;

/** A project's test cases: the way through its sections, the list, and the details of the one that is open. */
export function TestCasesPage(props: TestCasesPageProps) {
  const { projectId, sectionId, testCaseId, navigate, setSectionId, setTestCaseId } = props;
  const { readOnly = false, enableAiActions = false, fillHeight = false } = props;
  const page = useRef<HTMLDivElement>(null);
  const isNarrow = useIsNarrow(page, widthForPanel);
  const query = useTestCaseEditorSnapshot(projectId);
  const snapshot = useHierarchyWithPendingMoves(projectId, query.data);
  useLivingSelection(props);
  useLostTreeTitles(projectId, snapshot?.sections, snapshot?.testCases, !readOnly);
  const [awaitedId, awaitRow] = useAwaitedRecord(page, snapshot?.testCases);

  const testCases = useTestCaseActions(projectId, snapshot);
  const sections = useSectionActions(projectId, snapshot, awaitRow);
  const edit =
    props.onEditTestCase ?? (({ id }: TestCase) => navigate(`${testCasePath(projectId, id)}/edit`));
  const unlessReadOnly = <Action,>(action: Action) => (readOnly ? undefined : action);
  const openAi = (view: string) =>
    readOnly || !enableAiActions ? undefined : () => navigate(`${testCasesPath(projectId)}/ai/${view}`);
  const hasFailed = Boolean(query.failureReason) && !snapshot;
  const isRealSection = sectionId !== 'all' && sectionId !== 'none';
  const ofSection = isRealSection ? `?sectionId=${encodeURIComponent(sectionId)}` : '';

  return (
    <div ref={page} className="vostrel-testcase-pages" data-fill-height={fillHeight || undefined}>
      {hasFailed ? (
        <LoadFailure message="caseTree.loadError" query={query} />
      ) : (
        <>
          <TestCaseSidebar
            keptAs={`test cases ${projectId}`}
            sections={snapshot?.sections}
            testCases={snapshot?.testCases}
            selectedSectionId={sectionId}
            onSelectSection={(id) => {
              setSectionId(id);
              setTestCaseId(null);
            }}
            selectedTestCaseId={testCaseId}
            awaitedId={awaitedId}
            onSelectTestCase={(id) => {
              // One that is still being created has no page yet.
              if (!isOptimisticTestCaseId(id)) navigate(testCasePath(projectId, id));
            }}
            onAddSection={unlessReadOnly(sections.openAddForm)}
            onAddTestCase={unlessReadOnly((id) =>
              navigate(`${testCasesPath(projectId)}/new?sectionId=${encodeURIComponent(id)}`),
            )}
            onEditSection={unlessReadOnly(sections.openEditForm)}
            onChangeSectionColor={unlessReadOnly(sections.changeColor)}
            onMove={unlessReadOnly((id, kind, target) =>
              kind === 'section' ? sections.moveInto(id, target) : testCases.moveToSection(id, target),
            )}
          />
          <SearchedTree
            keptAs={`test cases ${projectId}`}
            projectId={projectId}
            testCases={snapshot?.testCases}
            sections={snapshot?.sections}
            allSections={snapshot?.sections}
            loading={query.isPending}
            selectedTestCaseId={testCaseId}
            awaitedId={awaitedId}
            currentSectionId={sectionId}
            stats={{
              total: snapshot?.testCases.length ?? 0,
              sections: snapshot?.sections.length ?? 0,
              ungrouped: snapshot?.testCases.filter((testCase) => !testCase.testCaseSectionId).length ?? 0,
            }}
            onSelectSection={setSectionId}
            onOpenTestCaseDetailPanel={setTestCaseId}
            onNavigate={navigate}
            onAddTestCase={unlessReadOnly(testCases.add)}
            onRenameTestCase={unlessReadOnly(testCases.rename)}
            onDeleteTestCase={unlessReadOnly(testCases.askToDelete)}
            onReorderTestCases={unlessReadOnly(testCases.reorder)}
            onAddSection={unlessReadOnly(sections.openAddForm)}
            onRenameSection={unlessReadOnly(sections.rename)}
            onChangeSectionColor={unlessReadOnly(sections.changeColor)}
            onDeleteSection={unlessReadOnly(sections.askToDelete)}
            onReorderSections={unlessReadOnly(sections.reorder)}
            onOpenAiGeneration={openAi(`generate${ofSection}`)}
            onOpenAiAnalysis={openAi('analyze')}
          />
          <TestCaseDetailDrawer
            variant={isNarrow ? 'drawer' : 'panel'}
            projectId={projectId}
            testCaseId={testCaseId}
            onClose={() => setTestCaseId(null)}
            onNavigate={navigate}
            onRun={props.onRunTestCase}
            runDisabled={props.runDisabled}
            runDeviceLabel={props.runDeviceLabel}
            onEdit={unlessReadOnly(edit)}
            onDelete={unlessReadOnly(testCases.askToDelete)}
            isDeleting={testCaseId !== null && testCaseId === testCases.deletingId}
          />
          {sections.dialog}
        </>
      )}
    </div>
  );
}

/** The list with its search, which redraws nothing else of the page. */
function SearchedTree(props: TestCaseTreeViewProps) {
  const [searchText, setSearchText] = useState('');
  return <TestCaseTreeView {...props} searchText={searchText} onSearchChange={setSearchText} />;
}
