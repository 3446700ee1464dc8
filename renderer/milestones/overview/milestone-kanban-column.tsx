/*
 * Draws one status column of the milestone board: a head with the status name and a count, then
 * either a line of text or the cards. The section itself is the drop target, registered under its
 * status. The column takes what it needs out of its props and passes the rest on to each card
 * untouched.
 */
import { useDroppable } from '@dnd-kit/core';
import { Badge } from '@mantine/core';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS } from '../../core/data/milestones/milestones.ts';
import { formatNumber } from '../../core/language/format-number.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MilestoneKanbanCard } from './milestone-kanban-card.tsx';

type Props = {
  status: MilestoneStatus;
  milestones: readonly Milestone[];
  /** Its milestones are left out of the list, however many there are. */
  isHidden: boolean;
  projectId: string;
  navigate: (path: string) => void;
  readOnly?: boolean;
  canNavigate: () => boolean;
  color: string;
  savingIds: readonly string[];
  followedId: string | undefined;
};

export function MilestoneKanbanColumn(props: Props) {
  // What stays in `card` is projectId, navigate and canNavigate; a prop added to Props without
  // being named here reaches the cards too.
  const { status, milestones, isHidden, color, savingIds, followedId, readOnly = false, ...card } = props;
  const { t, language } = useTranslation();
  // The id has to stay the bare status, as useStatusDrag looks for the drop's `over.id` among the
  // milestone statuses. A false isOver is turned into undefined below, since React would otherwise
  // write data-over="false" and the attribute would still be present.
  const { setNodeRef, isOver } = useDroppable({ id: status, disabled: readOnly });
  const label = t(MILESTONE_STATUS_KEYS[status]);
  return (
    <section
      ref={setNodeRef}
      className="vostrel-milestone-kanban__column"
      data-over={isOver || undefined}
      aria-label={label}
    >
      <header className="vostrel-milestone-kanban__head">
        <Badge variant="dot" color={color}>
          {label}
        </Badge>
        {!isHidden && (
          <Badge variant="light" color="gray">
            {formatNumber(language, milestones.length)}
          </Badge>
        )}
      </header>
      {milestones.length === 0 ? (
        <div className="vostrel-milestone-kanban__empty">
          {t(isHidden ? 'milestones.kanbanHidden' : 'milestones.kanbanEmpty')}
        </div>
      ) : (
        <ul className="vostrel-milestone-kanban__cards">
          {milestones.map((milestone) => (
            <li key={milestone.id}>
              <MilestoneKanbanCard
                milestone={milestone}
                readOnly={readOnly}
                isSaving={savingIds.includes(milestone.id)}
                isFollowed={milestone.id === followedId}
                {...card}
              />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
