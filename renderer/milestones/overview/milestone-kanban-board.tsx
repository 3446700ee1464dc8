/*
 * Sorts the milestones into a column for each status and lets cards be dragged between them.
 * `useStatusDrag` holds the state of a drag and supplies the handlers for the drag context; its
 * `step` also serves the keyboard sensor, which asks it for the next column. While a card is
 * dragged, a copy of it is drawn in an overlay directly under the page's body, outside the columns
 * and their layout.
 */
import { DndContext, DragOverlay } from '@dnd-kit/core';
import { useMemo } from 'react';
import { createPortal } from 'react-dom';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { isFinished } from '../../core/data/milestones/milestones.ts';
import { columnBelow, useBoardAccess, useBoardSensors } from './board-sensors.ts';
import { MilestoneKanbanCard } from './milestone-kanban-card.tsx';
import { MilestoneKanbanColumn } from './milestone-kanban-column.tsx';
import './milestone-kanban.css';
import { KanbanPlaceholder } from './milestone-kanban-placeholder.tsx';
import { MILESTONE_STATUS_COLORS, milestoneStatuses } from './milestone-status-colors.ts';
import { useStatusDrag } from './use-status-drag.ts';

type Props = {
  milestones: readonly Milestone[];
  projectId: string;
  navigate: (path: string) => void;
  readOnly?: boolean;
  isLoading?: boolean;
  /** Finished and dropped milestones are left out of the list. */
  isOpenOnly?: boolean;
};

/** One column for each status; a card dropped into another one changes its milestone's status at once. */
export function MilestoneKanbanBoard(props: Props) {
  const { milestones, projectId, navigate, readOnly = false, isLoading = false, isOpenOnly = false } = props;
  // Holds only statuses that some milestone has, so a column without cards finds no entry and
  // falls back to `none`.
  const byStatus = useMemo(() => Map.groupBy(milestones, ({ status }) => status), [milestones]);
  const accessibility = useBoardAccess();
  const drag = useStatusDrag(milestones, readOnly);
  // Whatever isn't named here goes to `DndContext` as a prop. A new value returned by
  // `useStatusDrag` must be taken out here unless it is a handler.
  const { dragged, savingIds, followedId, canNavigate, step, ...handlers } = drag;
  const sensors = useBoardSensors(step);

  // Stands below the hooks, which have to run in the same order on each render, loading or not.
  if (isLoading) return <KanbanPlaceholder />;
  // Shared by the columns and the overlay.
  const cards = { projectId, navigate, canNavigate };
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={columnBelow}
      accessibility={accessibility}
      {...handlers}
    >
      <div className="vostrel-milestone-kanban" data-dragging={dragged ? true : undefined}>
        {milestoneStatuses.map((status) => (
          <MilestoneKanbanColumn
            key={status}
            status={status}
            color={MILESTONE_STATUS_COLORS[status]}
            milestones={byStatus.get(status) ?? none}
            isHidden={isOpenOnly && isFinished(status)}
            savingIds={savingIds}
            followedId={followedId}
            readOnly={readOnly}
            {...cards}
          />
        ))}
      </div>
      {createPortal(
        <DragOverlay dropAnimation={null} style={{ pointerEvents: 'none' }}>
          {dragged && <MilestoneKanbanCard milestone={dragged} isOverlay {...cards} />}
        </DragOverlay>,
        document.body,
      )}
    </DndContext>
  );
}

/**
 * One array for all empty columns, so their `milestones` prop stays the same object from render to
 * render. A fresh `[]` would look like a change to anything memoised.
 */
const none: never[] = [];
