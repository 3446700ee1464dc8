/*
 * Draws the heading row of a section: drag handle, color picker, title or title editor, count, and
 * the buttons to rename, delete and fold. Whether it is expanded, being renamed or a drop target
 * comes in as props, and clicks go out through setForm, onToggle and the handlers in actions, so
 * the row changes only once its owner passes new props. The one state of its own is whether the
 * pointer is over it. A handler missing from actions takes its control away.
 */
import { IconChevronDown, IconChevronRight, IconPencil, IconTrash } from '@tabler/icons-react';
import { memo } from 'react';
import type { TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { formatNumber } from '../../core/language/format-number.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { SectionColorPicker } from '../sections/section-color-picker.tsx';
import { DragHandle } from './drag/drag-handle.tsx';
import { usePointed } from './focus/use-pointed.ts';
import { useReturnedFocus } from './focus/use-returned-focus.ts';
import { RowButton } from './row-button.tsx';
import { type RowState, rowAttributes } from './row-state.ts';
import { InlineTitleEditor } from './titles/inline-title-editor.tsx';

/**
 * The component is memoized, and memo compares these props one by one by identity. An actions
 * object or a callback made anew on each render of the tree would draw every section again.
 */
type Props = RowState & {
  section: TestCaseSection;
  testCaseCount: number;
  isExpanded: boolean;
  /** Whether a dragged test case would land in this section. */
  isDropTarget: boolean;
  /**
   * Takes the id, so that one function can serve all sections and stay the same between renders.
   */
  onToggle: (sectionId: string) => void;
};

/** The row that heads a section; what lies in the section follows in rows of its own. */
export const SectionNode = memo(function SectionNode(props: Props) {
  const { section, testCaseCount, isExpanded, isDropTarget, onToggle } = props;
  const { isCurrent, isRenaming, isDragging, isSelectMode, actions, setForm } = props;
  // These handlers also decide what is offered: without onRenameSection the title is plain text
  // and there is no pencil, and without onDeleteSection there is no trash button.
  const { onRenameSection, onChangeSectionColor, onDeleteSection } = actions;
  const { t, language } = useTranslation();
  // The ref sits on the row itself, which stays mounted while the editor comes and goes. When
  // isRenaming turns from true to false and the removed input has left the focus on the body, the
  // row takes it, and the arrow keys go on from there.
  const element = useReturnedFocus<HTMLDivElement>(isRenaming);
  // A form left open for this key shows no editor if renaming isn't possible.
  const isEditing = isRenaming && Boolean(onRenameSection);
  // Shared by the title button and the pencil. It only asks for the form; the editor appears when
  // isRenaming comes back as true.
  const rename = () => setForm(section.id, true);
  const [isPointed, pointerProps] = usePointed();
  // The current row counts as well as the pointed one, since someone using the keyboard never
  // hovers and would otherwise find no pencil or trash button to tab to. Those two are mounted
  // only then, while the drag handle is always rendered outside select mode and is told through
  // isDrawn.
  const hasQuietControls = isPointed || isCurrent || isDragging;
  // Used both in the row's accessible name and in the visible count, so the two can't differ.
  const count = formatNumber(language, testCaseCount);

  // Select mode removes the drag handle and disables the color picker. Renaming and deleting
  // depend on their handlers alone, and folding works in both modes.
  return (
    <div
      {...rowAttributes(props)}
      {...pointerProps}
      ref={element}
      role="treeitem"
      aria-label={`${section.title} ${count}`}
      tabIndex={isCurrent ? 0 : -1}
      className="vostrel-testcase-tree__row vostrel-testcase-tree__section"
      aria-expanded={isExpanded}
      data-testcase-section-id={section.id}
      data-drop-target={isDropTarget || undefined}
    >
      {!isSelectMode && (
        <DragHandle
          id={section.id}
          dragged={{ kind: 'section', section }}
          isDrawn={hasQuietControls}
          isReachable={isCurrent}
        />
      )}
      <SectionColorPicker
        section={section}
        onChange={onChangeSectionColor}
        disabled={isSelectMode}
        tabIndex={isCurrent ? 0 : -1}
      />
      {isEditing ? (
        <InlineTitleEditor
          item={section}
          onRename={(seen, title) => onRenameSection?.(seen, title)}
          onClose={() => setForm(section.id, false)}
        />
      ) : (
        <div className="vostrel-testcase-tree__title-area">
          {onRenameSection ? (
            <button
              type="button"
              className="vostrel-testcase-tree__section-title"
              aria-label={t('testcases.inlineEdit.inputAria', { title: section.title })}
              data-cut
              tabIndex={isCurrent ? 0 : -1}
              onClick={rename}
            >
              {section.title}
            </button>
          ) : (
            <span className="vostrel-testcase-tree__section-title" data-cut>
              {section.title}
            </span>
          )}
          <span className="vostrel-testcase-tree__count">{count}</span>
          {onRenameSection && hasQuietControls && (
            <RowButton
              label={t('common.edit')}
              subject={section.title}
              isReachable={isCurrent}
              isQuiet
              onClick={rename}
            >
              <IconPencil size={15} aria-hidden />
            </RowButton>
          )}
          {isDropTarget && (
            <span className="vostrel-testcase-tree__hint">
              {t('testcases.dropTarget', { section: section.title })}
            </span>
          )}
        </div>
      )}
      {onDeleteSection && hasQuietControls && (
        <RowButton
          label={t('common.delete')}
          subject={section.title}
          isReachable={isCurrent}
          isQuiet
          onClick={() => onDeleteSection(section)}
        >
          <IconTrash size={16} aria-hidden />
        </RowButton>
      )}
      <RowButton
        label={t(isExpanded ? 'testcases.section.collapse' : 'testcases.section.expand')}
        subject={section.title}
        isReachable={isCurrent}
        aria-expanded={isExpanded}
        onClick={() => onToggle(section.id)}
      >
        {isExpanded ? <IconChevronDown size={16} aria-hidden /> : <IconChevronRight size={16} aria-hidden />}
      </RowButton>
    </div>
  );
});
