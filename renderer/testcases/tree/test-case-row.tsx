/*
 * Draws the row of one test case in one of two modes. TestCaseRow holds the outer tree item with
 * its hover state, focus and attributes. Inside it, select mode shows Selectable, a check box
 * whose title is clickable too, and otherwise Editable shows the drag handle, the title link and
 * the edit controls. Choices go out through actions and setForm and come back as props. A test
 * case with an optimistic id has a plain title in place of the link, and no buttons to edit,
 * delete or open it.
 */
import { Checkbox } from '@mantine/core';
import { IconLayoutSidebarRightExpand, IconPencil, IconTrash } from '@tabler/icons-react';
import { type MouseEvent, memo } from 'react';
import { isPlainClick } from '../../core/controls/is-plain-click.ts';
import { openPublicPage } from '../../core/data/public-url.ts';
import { isOptimisticTestCaseId } from '../../core/data/test-cases/test-case-patch.ts';
import type { TestCase } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { nameTestCase } from '../name-test-case.ts';
import { testCasePath } from '../test-case-paths.ts';
import { CaseCodeBadge } from './case-code-badge.tsx';
import { DragHandle } from './drag/drag-handle.tsx';
import { usePointed } from './focus/use-pointed.ts';
import { useReturnedFocus } from './focus/use-returned-focus.ts';
import { RowButton } from './row-button.tsx';
import { type RowState, rowAttributes } from './row-state.ts';
import { InlineTitleEditor } from './titles/inline-title-editor.tsx';

type Props = RowState & {
  testCase: TestCase;
  isSelected: boolean;
  isSelectionDisabled: boolean;
};

/**
 * Memoized like the section rows, so a prop that is new on each render defeats it. As the hover
 * state lives here, moving the pointer across the list redraws only the rows it enters and leaves.
 */
export const TestCaseRow = memo(function TestCaseRow(props: Props) {
  const { testCase, isSelected, isSelectMode } = props;
  // Kept out here because this element outlives the title editor, which Editable mounts and
  // unmounts. It can therefore take the focus that the closing editor leaves on the body.
  const element = useReturnedFocus<HTMLDivElement>(props.isRenaming);
  const [isPointed, pointerProps] = usePointed();
  // Being current is enough, so that the controls can be reached by the Tab key without a pointer.
  const hasQuietControls = isPointed || props.isCurrent || props.isDragging;
  return (
    <div
      {...rowAttributes(props)}
      {...pointerProps}
      ref={element}
      role="treeitem"
      aria-label={nameTestCase(testCase)}
      tabIndex={props.isCurrent ? 0 : -1}
      className="vostrel-testcase-tree__row vostrel-testcase-tree__case"
      aria-selected={isSelected}
      data-testcase-id={testCase.id}
      data-selected={isSelected || undefined}
      data-waiting={isOptimisticTestCaseId(testCase.id) || undefined}
    >
      {isSelectMode ? <Selectable {...props} /> : <Editable {...props} hasQuietControls={hasQuietControls} />}
    </div>
  );
});

/**
 * Holds no checked state: isSelected comes from the owner, and the box changes only when the owner
 * passes a new value.
 */
function Selectable({ testCase, isSelected, isSelectionDisabled, isCurrent, actions }: Props) {
  const { t } = useTranslation();
  const select = () => {
    // A disabled check box fires no change, but the title beside it still receives clicks, so the
    // check is needed here. Selecting and unselecting make the same call with just the id; the
    // receiver has to tell which is meant.
    if (!isSelectionDisabled) actions.onSelectTestCase?.(testCase.id);
  };
  return (
    <>
      <Checkbox
        size="xs"
        checked={isSelected}
        disabled={isSelectionDisabled}
        aria-label={t('workspace.testcaseSelection.selectAria', { title: testCase.title })}
        tabIndex={isCurrent ? 0 : -1}
        onChange={select}
      />
      <CaseCodeBadge testCase={testCase} isReachable={isCurrent} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a larger target for the check box. */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: keys use the check box. */}
      <span className="vostrel-testcase-tree__case-title" data-cut onClick={select}>
        {testCase.title}
      </span>
    </>
  );
}

/**
 * Gets hasQuietControls from TestCaseRow, since the pointer is watched on the whole row and not on
 * these parts.
 */
function Editable(props: Props & { hasQuietControls: boolean }) {
  const { testCase, isCurrent, isRenaming, hasQuietControls, actions, setForm } = props;
  // Each handler also switches its control on. The panel button doesn't wait for the pointer: with
  // its handler given, it is drawn on every row that isn't waiting.
  const { onRenameTestCase, onDeleteTestCase, onOpenTestCaseDetailPanel } = actions;
  const { t } = useTranslation();
  // The service doesn't know the test case yet, so nothing can be asked of it.
  const isWaiting = isOptimisticTestCaseId(testCase.id);

  return (
    <>
      <DragHandle
        id={testCase.id}
        dragged={{ kind: 'testCase', testCase, sectionId: testCase.testCaseSectionId }}
        isDrawn={hasQuietControls && !isWaiting}
        isReachable={isCurrent}
      />
      {isRenaming && onRenameTestCase ? (
        <InlineTitleEditor
          item={testCase}
          onRename={onRenameTestCase}
          onClose={() => setForm(testCase.id, false)}
        />
      ) : (
        <div className="vostrel-testcase-tree__text">
          <div className="vostrel-testcase-tree__title-area">
            <CaseCodeBadge testCase={testCase} isReachable={isCurrent} />
            <TitleLink testCase={testCase} isWaiting={isWaiting} isReachable={isCurrent} {...actions} />
            {onRenameTestCase && hasQuietControls && !isWaiting && (
              <RowButton
                label={t('common.edit')}
                subject={testCase.title}
                isReachable={isCurrent}
                isQuiet
                onClick={() => setForm(testCase.id, true)}
              >
                <IconPencil size={15} aria-hidden />
              </RowButton>
            )}
          </div>
          {testCase.description && (
            <div className="vostrel-testcase-tree__description">{testCase.description}</div>
          )}
        </div>
      )}
      {onDeleteTestCase && hasQuietControls && !isWaiting && (
        <RowButton
          label={t('common.delete')}
          subject={testCase.title}
          isReachable={isCurrent}
          isQuiet
          onClick={() => onDeleteTestCase(testCase)}
        >
          <IconTrash size={16} aria-hidden />
        </RowButton>
      )}
      {onOpenTestCaseDetailPanel && !isWaiting && (
        <RowButton
          label={t('testcases.detail.openSidePanel')}
          subject={testCase.title}
          isReachable={isCurrent}
          onClick={(event) => {
            // Keeps the click from also reaching click handlers on elements around the button.
            event.stopPropagation();
            onOpenTestCaseDetailPanel(testCase.id);
          }}
        >
          <IconLayoutSidebarRightExpand size={16} aria-hidden />
        </RowButton>
      )}
    </>
  );
}

type TitleLinkProps = {
  testCase: TestCase;
  isWaiting: boolean;
  isReachable: boolean;
  /**
   * Arrives by spreading all of actions into TitleLink, which picks out this one and ignores the
   * rest.
   */
  onNavigate?: (path: string) => void;
};

function TitleLink({ testCase, isWaiting, isReachable, onNavigate }: TitleLinkProps) {
  const path = testCasePath(testCase.projectId, testCase.id);
  // Shared by the span and the link, so the title keeps its class when the saved test case
  // replaces the waiting one.
  const look = { className: 'vostrel-testcase-tree__case-title', 'data-cut': true };
  // No link yet, as its path would contain an id that the service doesn't know.
  if (isWaiting) return <span {...look}>{testCase.title}</span>;

  // Serves both click and auxclick, because browsers report the middle button through auxclick.
  // Enter on the focused link arrives as a click with button 0 and takes the same way.
  function navigate(event: MouseEvent): void {
    // Button 0 is the main one and 1 the middle one. A right click comes as auxclick with button
    // 2, so it returns here and keeps its default.
    if (event.button > 1) return;
    // Has to come before either branch, or the browser would follow the href as well.
    event.preventDefault();
    // A plain click stays in the app if onNavigate is given. A click that isn't plain, or any
    // click without that handler, goes to openPublicPage with the same path.
    if (onNavigate && isPlainClick(event)) onNavigate(path);
    else void openPublicPage(path);
  }
  return (
    <a
      {...look}
      href={path}
      draggable={false}
      tabIndex={isReachable ? 0 : -1}
      onClick={navigate}
      onAuxClick={navigate}
    >
      {testCase.title}
    </a>
  );
}
