/*
 * Shows milestones as cards, with three skeletons while they load and a labelled empty state when
 * there are none. A status chosen on a card goes to `ask`, which opens a single dialog shared by
 * the whole list; the change is sent only once that dialog is confirmed.
 */
import { Skeleton, Title } from '@mantine/core';
import { IconFlag } from '@tabler/icons-react';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { MilestoneStatusChangeModal } from '../detail/milestone-status-change-modal.tsx';
import './milestone-list.css';
import { MilestoneListCard } from './milestone-list-card.tsx';
import { useStatusChange } from './use-status-change.ts';

type Props = {
  navigate: (path: string) => void;
  readOnly?: boolean;
  projectId: string;
  milestones: readonly Milestone[];
  isLoading: boolean;
  emptyLabel: string;
};

export function MilestoneList(props: Props) {
  const { projectId, milestones, isLoading, emptyLabel, navigate, readOnly = false } = props;
  // `dialog` is undefined until a first choice and outlives closing, as `close` only sets `opened`
  // to false, so the modal keeps its content while it goes away. `ask` comes from useCallback and
  // is handed to the cards as it is: wrapping it in a new arrow here would draw every card again.
  const { dialog, ask, close, confirm } = useStatusChange();

  return (
    <>
      {isLoading && (
        <div className="vostrel-milestone-list__cards">
          {[1, 2, 3].map((place) => (
            <Skeleton key={place} height={112} radius="md" />
          ))}
        </div>
      )}
      {!isLoading && milestones.length === 0 && (
        <section className="vostrel-milestone-list__empty" aria-label={emptyLabel}>
          <IconFlag size={28} stroke={1.5} aria-hidden />
          <Title order={3} size="h5">
            {emptyLabel}
          </Title>
        </section>
      )}
      {milestones.length > 0 && (
        <ul className="vostrel-milestone-list__cards">
          {milestones.map((milestone) => (
            <MilestoneListCard
              key={milestone.id}
              milestone={milestone}
              projectId={projectId}
              onStatusChange={ask}
              navigate={navigate}
              readOnly={readOnly}
            />
          ))}
        </ul>
      )}
      {dialog && <MilestoneStatusChangeModal {...dialog} onClose={close} onConfirm={confirm} />}
    </>
  );
}
