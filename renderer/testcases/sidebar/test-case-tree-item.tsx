import { useDraggable, useDroppable } from '@dnd-kit/core';
import {
  IconChevronDown,
  IconChevronRight,
  IconFileText,
  IconSquare,
  IconSquareCheckFilled,
} from '@tabler/icons-react';
import { type CSSProperties, memo } from 'react';
import type { TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { formatNumber } from '../../core/language/format-number.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { formatTestCaseCode } from '../format-test-case-code.ts';
import { nameTestCase } from '../name-test-case.ts';
import { SectionColorPicker } from '../sections/section-color-picker.tsx';
import { RowButton } from '../tree/row-button.tsx';
import type { SectionRow, TestCaseTreeRow } from '../tree/tree-rows.ts';
import { SectionMenu, type SectionMenuActions } from './section-menu.tsx';
import type { SidebarItem } from './sidebar-drag.tsx';

export type SidebarActions = SectionMenuActions & {
  onSelectSection: (sectionId: string) => void;
  onSelectTestCase: (testCaseId: string) => void;
  onChangeSectionColor?: (section: TestCaseSection, color: string) => void;
};

type Props = {
  row: SectionRow | TestCaseTreeRow;
  testCaseCount: number;
  isActive: boolean;
  isCurrent: boolean;
  /** Absent where nothing is ticked. */
  isTicked?: boolean;
  canDrag: boolean;
  actions: SidebarActions;
  onToggle: (sectionId: string) => void;
};

/** A section or a test case in the tree that is navigated. */
export const TestCaseTreeItem = memo(function TestCaseTreeItem(props: Props) {
  const { row, testCaseCount, isActive, isCurrent, isTicked, canDrag, actions } = props;
  const { language } = useTranslation();
  const item: SidebarItem =
    row.kind === 'section'
      ? { id: row.key, kind: 'section', title: row.section.title }
      : { id: row.key, kind: 'testcase', title: row.testCase.title };
  const drag = useDraggable({ id: row.key, data: item, disabled: !canDrag });
  const drop = useDroppable({ id: row.key, disabled: row.kind !== 'section' });
  const select = () =>
    row.kind === 'section' ? actions.onSelectSection(row.key) : actions.onSelectTestCase(row.key);

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the tree takes the keys of all its items.
    <div
      ref={(element) => {
        drag.setNodeRef(element);
        drop.setNodeRef(element);
      }}
      {...drag.listeners}
      className="vostrel-testcase-tree__row vostrel-testcase-sidebar__item"
      role="treeitem"
      aria-label={
        row.kind === 'section'
          ? `${row.section.title} ${formatNumber(language, testCaseCount)}`
          : nameTestCase(row.testCase)
      }
      aria-level={row.level}
      aria-posinset={row.position}
      aria-setsize={row.siblings}
      aria-expanded={row.kind === 'section' ? row.isExpanded : undefined}
      aria-selected={isActive}
      aria-checked={row.kind === 'testCase' ? isTicked : undefined}
      tabIndex={isCurrent ? 0 : -1}
      data-selected={isActive || undefined}
      data-dragging={drag.isDragging || undefined}
      data-drag-over={drop.isOver || undefined}
      style={{ '--level': row.level } as CSSProperties}
      onClick={select}
    >
      {row.kind === 'section' ? (
        <SectionContent {...props} row={row} />
      ) : (
        <TestCaseContent row={row} isTicked={isTicked} />
      )}
    </div>
  );
});

const SectionContent = memo(function SectionContent(props: Props & { row: SectionRow }) {
  const { row, testCaseCount, isCurrent, actions, onToggle } = props;
  const { t, language } = useTranslation();
  const Chevron = row.isExpanded ? IconChevronDown : IconChevronRight;
  return (
    <>
      <RowButton
        className="vostrel-testcase-sidebar__toggle"
        label={t(row.isExpanded ? 'testcases.section.collapse' : 'testcases.section.expand')}
        subject={row.section.title}
        isReachable={isCurrent}
        onPointerDown={(event) => event.stopPropagation()}
        onClick={(event) => {
          event.stopPropagation();
          onToggle(row.key);
        }}
      >
        <Chevron size={14} aria-hidden />
      </RowButton>
      <SectionColorPicker
        section={row.section}
        onChange={actions.onChangeSectionColor}
        size={16}
        tabIndex={isCurrent ? 0 : -1}
      />
      <span className="vostrel-testcase-sidebar__label" data-cut>
        {row.section.title}
      </span>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: keeps a click from selecting the section. */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: as above. */}
      <span className="vostrel-testcase-sidebar__end" onClick={(event) => event.stopPropagation()}>
        <SectionMenu section={row.section} isReachable={isCurrent} {...actions} />
        <span className="vostrel-testcase-tree__count">{formatNumber(language, testCaseCount)}</span>
      </span>
    </>
  );
});

type TestCaseContentProps = Pick<Props, 'isTicked'> & { row: TestCaseTreeRow };

const TestCaseContent = memo(function TestCaseContent({ row, isTicked }: TestCaseContentProps) {
  const { caseNumber, title } = row.testCase;
  const code = formatTestCaseCode(caseNumber);
  const Icon = isTicked === undefined ? IconFileText : isTicked ? IconSquareCheckFilled : IconSquare;
  return (
    <>
      <Icon size={14} aria-hidden className="vostrel-testcase-sidebar__case-icon" />
      <span className="vostrel-testcase-sidebar__label" data-cut>
        {code && <span className="vostrel-testcase-sidebar__code">{code} </span>}
        {title}
      </span>
    </>
  );
});
