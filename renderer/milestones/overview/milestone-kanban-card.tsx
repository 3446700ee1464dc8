/*
 * Draws a milestone as a card, either as the button that can be dragged and opened or as the copy
 * that follows the pointer. Both share `CardContent`, so they look alike, but only the button
 * registers with the drag kit. A click leads to the milestone's page if `canNavigate` agrees.
 * After a move by keyboard, the card that appears in the new column takes the focus back.
 */
import { useDraggable } from '@dnd-kit/core';
import { Loader } from '@mantine/core';
import { useMergedRef } from '@mantine/hooks';
import { IconFlag } from '@tabler/icons-react';
import { type MouseEvent, memo, useLayoutEffect } from 'react';
import { isFocusLost } from '../../core/controls/focus/is-focus-lost.ts';
import { useReturnFocus } from '../../core/controls/focus/remembered-screens.tsx';
import { isPlainClick } from '../../core/controls/is-plain-click.ts';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { milestonePath } from '../milestone-paths.ts';
import { MilestoneDueDate, MilestoneExecution } from './milestone-facts.tsx';
import { MILESTONE_STATUS_COLORS } from './milestone-status-colors.ts';

type Props = {
  milestone: Milestone;
  projectId: string;
  navigate: (path: string) => void;
  readOnly?: boolean;
  /** The copy that follows the pointer. */
  isOverlay?: boolean;
  /**
   * A function and not a flag, so it is asked at the moment of the click and not when the card was
   * last drawn.
   */
  canNavigate: () => boolean;
  /** Its new status is on its way. */
  isSaving?: boolean;
  /** Keeps the focus in the column to which the keyboard has moved it. */
  isFollowed?: boolean;
};

/**
 * The choice is made between two components, as hooks can't be called conditionally. The copy must
 * not call `useDraggable`, or the same id would be registered twice during a drag.
 */
export const MilestoneKanbanCard = memo(function MilestoneKanbanCard({ isOverlay = false, ...card }: Props) {
  if (!isOverlay) return <DraggableCard {...card} />;
  return (
    <div className="vostrel-milestone-kanban__card" data-overlay>
      <CardContent milestone={card.milestone} />
    </div>
  );
});

function DraggableCard(props: Omit<Props, 'isOverlay'>) {
  const { milestone, projectId, navigate, readOnly = false, canNavigate } = props;
  const { isSaving = false, isFollowed = false } = props;
  const { id, status } = milestone;
  // The status travels with the drag as data. With `readOnly` the card can't be dragged but still
  // opens on a click.
  const { setNodeRef, listeners, attributes, isDragging } = useDraggable({
    id,
    data: { status },
    disabled: readOnly,
  });
  const element = useReturnFocus<HTMLButtonElement>(id);
  // Two owners need the same button: the drag kit to measure it, and `element` to focus it.
  const ref = useMergedRef(setNodeRef, element);
  // Before the new place is painted, or a quick key would reach nothing.
  useLayoutEffect(() => {
    // Takes the focus only if it was lost with the card's old place; if the user has moved on to
    // another control, it stays there.
    if (isFollowed && isFocusLost()) element.current?.focus();
  }, [isFollowed, element]);
  const open = (event: MouseEvent) => {
    // Both conditions must hold; otherwise the click is left alone and the page stays.
    if (canNavigate() && isPlainClick(event)) navigate(milestonePath(projectId, id));
  };
  return (
    <button
      ref={ref}
      type="button"
      className="vostrel-milestone-kanban__card"
      data-dragging={isDragging || undefined}
      aria-label={milestone.title}
      aria-describedby={readOnly ? undefined : attributes['aria-describedby']}
      aria-busy={isSaving}
      onClick={open}
      {...listeners}
    >
      <CardContent milestone={milestone} isSaving={isSaving} />
    </button>
  );
}

/** Memoised: the drag kit draws every card anew whenever the dragged one comes over another column. */
const CardContent = memo(function CardContent({
  milestone,
  isSaving = false,
}: Pick<Props, 'milestone' | 'isSaving'>) {
  const { t } = useTranslation();
  const { title, status, endDate } = milestone;
  // The status gives the name of a theme colour, so `green` would become
  // `var(--mantine-color-green-filled)`. The flag alone uses it; while saving, the loader stands
  // in its place.
  const color = `var(--mantine-color-${MILESTONE_STATUS_COLORS[status]}-filled)`;
  return (
    <>
      <span className="vostrel-milestone-kanban__heading">
        {isSaving ? (
          <Loader size={16} aria-label={t('common.loading')} />
        ) : (
          <IconFlag size={16} color={color} aria-hidden />
        )}
        <span className="vostrel-milestone-kanban__title" lang={writtenLanguage(title)} title={title}>
          {title}
        </span>
      </span>
      <MilestoneDueDate endDate={endDate} />
      <MilestoneExecution milestone={milestone} />
    </>
  );
});
