import { useDroppable } from '@dnd-kit/core';
import { ActionIcon, Tooltip } from '@mantine/core';
import { IconFolderPlus, IconFolders, IconInbox } from '@tabler/icons-react';
import { memo, useLayoutEffect, useMemo, useRef } from 'react';
import { SharedTooltip } from '../../core/controls/shared-tooltip.tsx';
import type { TestCase, TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { countTestCasesPerSection } from '../sections/section-counts.ts';
import { useKeptPlace } from '../tree/kept-place.ts';
import { type MoveItem, SidebarDrag, topLevelZones } from './sidebar-drag.tsx';
import { SidebarEntry } from './sidebar-entry.tsx';
import { buildSidebarTree } from './sidebar-tree.ts';
import './test-case-sidebar.css';
import '../tree/test-case-tree.css';
import { type RowList, VirtualRows } from '../../core/controls/rows/virtual-rows.tsx';
import { useStableActions } from '../../core/controls/use-stable-actions.ts';
import { useRowFocus } from '../tree/focus/use-row-focus.ts';
import { flattenTree } from '../tree/tree-rows.ts';
import { type SidebarActions, TestCaseTreeItem } from './test-case-tree-item.tsx';

/** A control whose action is missing is not shown; without `onMove` nothing can be dragged. */
export type TestCaseSidebarProps = SidebarActions & {
  /** Under which name it is remembered for the session how the sidebar was left: one for each screen and project. */
  keptAs: string;
  sections?: readonly TestCaseSection[];
  testCases?: readonly TestCase[];
  /** "all", "none" for the test cases without a section, or a section's id. */
  selectedSectionId: string;
  selectedTestCaseId?: string | null;
  /** When given, each test case shows whether it is one of them. */
  tickedTestCaseIds?: readonly string[];
  /** What was just written, to be brought into sight. */
  awaitedId?: string;
  onMove?: MoveItem;
};

const none: never[] = [];
const itemHeight = 30;
const estimateHeight = () => itemHeight;

/** The way through a project's sections. It scrolls inside itself, so it wants a parent of a definite height. */
export const TestCaseSidebar = memo(function TestCaseSidebar(props: TestCaseSidebarProps) {
  const { sections = none, testCases = none, selectedSectionId, selectedTestCaseId, onMove } = props;
  const { t } = useTranslation();
  const list = useRef<RowList>(null);
  const { collapsed, initialPlace } = useKeptPlace(`${props.keptAs} sidebar`, list);

  const tree = useMemo(() => buildSidebarTree(sections, testCases), [sections, testCases]);
  const counts = useMemo(() => countTestCasesPerSection(sections, testCases), [sections, testCases]);
  const rows = useMemo(
    () => flattenTree(tree, { isCollapsed: ({ id }) => collapsed.keys.has(id), hasAddRows: false }),
    [tree, collapsed.keys],
  );
  const ticked = useMemo(
    () => props.tickedTestCaseIds && new Set(props.tickedTestCaseIds),
    [props.tickedTestCaseIds],
  );
  const actions = useStableActions({
    onSelectSection: props.onSelectSection,
    onSelectTestCase: props.onSelectTestCase,
    onAddSection: props.onAddSection,
    onAddTestCase: props.onAddTestCase,
    onEditSection: props.onEditSection,
    onChangeSectionColor: props.onChangeSectionColor,
  });
  const select = (row: (typeof rows)[number]) =>
    row.kind === 'section' ? actions.onSelectSection(row.key) : actions.onSelectTestCase(row.key);
  const focus = useRowFocus({
    rows,
    list,
    onToggle: (row) => collapsed.toggleKey(row.key),
    findKeyAction: (row, key) => (key === 'Enter' || key === ' ' ? () => select(row) : undefined),
  });

  const selectedKey = selectedTestCaseId ?? selectedSectionId;
  useLayoutEffect(() => list.current?.reveal(selectedKey), [selectedKey]);
  useLayoutEffect(() => {
    if (props.awaitedId && rows.length > 0) list.current?.reveal(props.awaitedId);
  }, [props.awaitedId, rows]);

  return (
    <SidebarDrag sections={sections} onMove={onMove}>
      <SharedTooltip className="vostrel-testcase-tree vostrel-testcase-sidebar">
        <div className="vostrel-testcase-sidebar__head">
          <h2>{t('testcases.navigation')}</h2>
          {props.onAddSection && (
            <Tooltip label={t('testcases.section.new')}>
              <ActionIcon
                variant="subtle"
                color="gray"
                aria-label={t('testcases.section.new')}
                onClick={() => props.onAddSection?.(null)}
              >
                <IconFolderPlus size={16} aria-hidden />
              </ActionIcon>
            </Tooltip>
          )}
        </div>
        <SidebarEntry
          zone={topLevelZones.all}
          label={t('testcases.all')}
          count={props.testCases?.length}
          isActive={selectedSectionId === 'all'}
          icon={<IconFolders size={16} aria-hidden />}
          onSelect={() => props.onSelectSection('all')}
        />
        <SidebarEntry
          zone={topLevelZones.none}
          label={t('testcases.noSection')}
          count={props.testCases && tree.ungrouped.length}
          isActive={selectedSectionId === 'none'}
          icon={<IconInbox size={16} aria-hidden />}
          onSelect={() => props.onSelectSection('none')}
        />
        <SectionsHeading />
        {/* Without its rows it could not begin where it was left. */}
        {props.sections && (
          <VirtualRows
            {...focus.listProps}
            listRef={list}
            rows={rows}
            estimateHeight={estimateHeight}
            pinnedKeys={[focus.currentKey]}
            initialPlace={initialPlace}
            renderRow={(row) =>
              row.kind !== 'add' && (
                <TestCaseTreeItem
                  row={row}
                  testCaseCount={counts.get(row.key) ?? 0}
                  isActive={row.key === (row.kind === 'section' ? selectedSectionId : selectedTestCaseId)}
                  isCurrent={row.key === focus.currentKey}
                  isTicked={ticked?.has(row.key)}
                  canDrag={onMove !== undefined}
                  actions={actions}
                  onToggle={collapsed.toggleKey}
                />
              )
            }
            areaProps={{ className: 'vostrel-testcase-tree__area' }}
            role="tree"
            aria-label={t('testcases.sections')}
          />
        )}
      </SharedTooltip>
    </SidebarDrag>
  );
});

function SectionsHeading() {
  const { t } = useTranslation();
  const { setNodeRef, isOver } = useDroppable({ id: topLevelZones.sections });
  return (
    <h3 ref={setNodeRef} className="vostrel-testcase-sidebar__sections" data-drag-over={isOver || undefined}>
      {t('testcases.sections')}
      {isOver && ` ${t('testcases.section.moveRootInline')}`}
    </h3>
  );
}
