import { Skeleton } from '@mantine/core';
import { memo, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useSearchNews } from '../../core/controls/news/use-search-news.ts';
import { SharedTooltip } from '../../core/controls/shared-tooltip.tsx';
import type { TestCase, TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { inOneForm } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { countTestCasesPerSection } from '../sections/section-counts.ts';
import './test-case-tree.css';
import { useStableActions } from '../../core/controls/use-stable-actions.ts';
import { TitledProject } from './titles/titled-project.ts';
import type { ReorderActions, RowActions } from './tree-actions.ts';
import { TreeBody } from './tree-body.tsx';
import { TreeHead, type TreeHeadProps } from './tree-head.tsx';
import type { SectionJump } from './use-section-jump.ts';
import { buildVisibleTree, countVisible, groupRecords } from './visible-tree.ts';

/** A control whose action is missing is not shown. */
export type TestCaseTreeViewProps = TreeHeadProps &
  RowActions &
  ReorderActions & {
    /** Under which name it is remembered for the session how the tree was left: one for each screen and project. */
    keptAs: string;
    /** Needed where titles are written. */
    projectId?: string;
    testCases?: readonly TestCase[];
    sections?: readonly TestCaseSection[];
    /** Where the current section and the way to it are looked up, also when `sections` is a narrowed list. */
    allSections?: readonly TestCaseSection[];

    selectedTestCaseId?: string | null;
    selectedTestCaseIds?: readonly string[];
    /** What was just written: its row comes into sight, with the focus if that is nowhere else. */
    awaitedId?: string;
    selectionDisabled?: boolean;
    /** Where to scroll to, each time it is another object. */
    jump?: SectionJump;

    loading?: boolean;
  };

const none: never[] = [];
const noIds: ReadonlySet<string> = new Set();

/**
 * The tree of sections and test cases, or the part of it that is looked at. It scrolls inside itself, so it wants
 * a parent of a definite height.
 */
export const TestCaseTreeView = memo(function TestCaseTreeView(props: TestCaseTreeViewProps) {
  const {
    testCases = none,
    sections = none,
    allSections = none,
    currentSectionId = 'all',
    searchText = '',
  } = props;
  const { selectedTestCaseId, selectedTestCaseIds = none, selectMode = false, designFiltered } = props;
  const { t } = useTranslation();
  const root = useRef<HTMLDivElement>(null);

  const path = useMemo(() => findPath(allSections, currentSectionId), [allSections, currentSectionId]);
  const section = path.at(-1);
  // The field answers a key at once, and the tree in one go after that: drawn between frames it would take a third longer.
  // Of keys in quick succession only the last one counts.
  const [appliedText, setAppliedText] = useState(searchText);
  useEffect(() => {
    const timer = setTimeout(() => setAppliedText(searchText));
    return () => clearTimeout(timer);
  }, [searchText]);
  const term = inOneForm(appliedText).trim().toLowerCase();

  // Rows that are written during a search stay until the next one, whether they match or not. Otherwise a form could
  // vanish with its text, and a new test case would seem not to have been added.
  const [writtenIds, setWrittenIds] = useState(noIds);
  const keep = useCallback((id: string) => setWrittenIds((ids) => new Set([...ids, id])), []);
  const search = (text: string) => {
    setWrittenIds(noIds);
    props.onSearchChange?.(text);
  };
  const { onAddTestCase } = props;
  const addTestCase: typeof onAddTestCase =
    onAddTestCase &&
    (async (...values) => {
      const added = await onAddTestCase(...values);
      if (added) keep(added.id);
      return added;
    });

  const records = useMemo(() => groupRecords(sections, testCases), [sections, testCases]);
  useEffect(() => {
    // The first key in the search box would be slow otherwise.
    const idle = requestIdleCallback(() => buildVisibleTree(records, 'a'));
    return () => cancelIdleCallback(idle);
  }, [records]);
  const counts = useMemo(() => countTestCasesPerSection(sections, testCases), [sections, testCases]);
  const tree = useMemo(
    () => buildVisibleTree(records, term, currentSectionId === 'none' ? 'none' : section, writtenIds),
    [records, term, currentSectionId, section, writtenIds],
  );
  const visible = useMemo(() => countVisible(tree), [tree]);
  useSearchNews(
    term ? visible.testCases : undefined,
    t('testcases.count', { count: visible.testCases }),
    t('testcases.noSearchResults.title'),
  );
  const selectedIds = useMemo(
    () => new Set([...selectedTestCaseIds, ...(selectedTestCaseId ? [selectedTestCaseId] : [])]),
    [selectedTestCaseIds, selectedTestCaseId],
  );
  const actions = useStableActions({
    onAddTestCase: addTestCase,
    onRenameTestCase: props.onRenameTestCase,
    onDeleteTestCase: props.onDeleteTestCase,
    onAddSection: props.onAddSection,
    onRenameSection: props.onRenameSection,
    onChangeSectionColor: props.onChangeSectionColor,
    onDeleteSection: props.onDeleteSection,
    onSelectTestCase: props.onSelectTestCase,
    onOpenTestCaseDetailPanel: props.onOpenTestCaseDetailPanel,
    onNavigate: props.onNavigate,
  });

  /** Applies the search at once, as the next keys are meant for its results and not for the rows still shown. */
  function enterTree(): void {
    flushSync(() => setAppliedText(searchText));
    root.current?.querySelector<HTMLElement>('[role="treeitem"][tabindex="0"]')?.focus();
  }

  if (props.loading) return <TreeSkeleton />;
  return (
    <TitledProject value={props.projectId ?? ''}>
      <SharedTooltip className="vostrel-testcase-tree" ref={root}>
        <TreeHead
          {...props}
          onSearchChange={search}
          path={path}
          visible={visible}
          onLeaveDownwards={enterTree}
        />
        {section && (
          <button
            type="button"
            className="vostrel-testcase-tree__up"
            onClick={() => props.onSelectSection?.(section.parentSectionId || 'all')}
          >
            {t('testcases.section.parent')}
          </button>
        )}
        <TreeBody
          key={currentSectionId}
          keptAs={`${props.keptAs} ${currentSectionId}`}
          tree={tree}
          records={records}
          counts={counts}
          sectionId={section?.id ?? null}
          term={term}
          awaitedId={props.awaitedId}
          jump={props.jump}
          emptyBecause={term ? 'search' : designFiltered ? 'designs' : 'nothing'}
          selectedIds={selectedIds}
          isSelectMode={selectMode}
          isSelectionDisabled={props.selectionDisabled ?? false}
          actions={actions}
          onWrite={keep}
          // A new place is named by its neighbours, some of which a search hides.
          onReorderTestCases={term ? undefined : props.onReorderTestCases}
          onReorderSections={term ? undefined : props.onReorderSections}
        />
      </SharedTooltip>
    </TitledProject>
  );
});

/** The current section and those it lies in, top-most first. Stored parent links may form a cycle. */
function findPath(sections: readonly TestCaseSection[], sectionId: string): TestCaseSection[] {
  const byId = new Map(sections.map((section) => [section.id, section]));
  const path = new Set<TestCaseSection>();
  for (
    let section = byId.get(sectionId);
    section && !path.has(section);
    section = byId.get(section.parentSectionId ?? '')
  ) {
    path.add(section);
  }
  return [...path].reverse();
}

function TreeSkeleton() {
  const { t } = useTranslation();
  return (
    <div className="vostrel-testcase-tree__loading" role="status" aria-label={t('common.loading')}>
      <Skeleton height={96} radius="md" />
      <Skeleton height={96} radius="md" />
      <Skeleton height={96} radius="md" />
    </div>
  );
}
