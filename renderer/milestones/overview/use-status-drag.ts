import type { DragEndEvent, DragStartEvent } from '@dnd-kit/core';
import { notifications } from '@mantine/notifications';
import { useCallback, useRef, useState } from 'react';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS, useUpdateMilestone } from '../../core/data/milestones/milestones.ts';
import { hasSucceeded } from '../../core/forms/has-succeeded.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { milestoneStatuses } from './milestone-status-colors.ts';

/** The release of a dragged card ends in a click that is not meant to open it. */
const clickDelay = 150;

/** Follows a card over the board and gives its milestone the status of the column where it is dropped. */
export function useStatusDrag(projectId: string, milestones: readonly Milestone[], readOnly: boolean) {
  const { t } = useTranslation();
  const { mutateAsync: update } = useUpdateMilestone(projectId);
  const [dragged, setDragged] = useState<Milestone>();
  const [followedId, setFollowedId] = useState<string>();
  const [savingIds, setSavingIds] = useState<readonly string[]>([]);
  const navigableFrom = useRef(0);
  const canNavigate = useCallback(() => performance.now() >= navigableFrom.current, []);
  const find = (id: string | number) => milestones.find((milestone) => milestone.id === id);

  function end(): void {
    setDragged(undefined);
    navigableFrom.current = performance.now() + clickDelay;
  }

  async function change({ id, title, status: expectedStatus }: Milestone, status: MilestoneStatus) {
    setSavingIds((ids) => [...ids, id]);
    if (await hasSucceeded(update({ id, payload: { status, expectedStatus } }))) {
      const message = t('milestones.statusChanged', { title, status: t(MILESTONE_STATUS_KEYS[status]) });
      notifications.show({ color: 'teal', message });
    }
    setSavingIds((ids) => ids.toSpliced(ids.indexOf(id), 1));
  }

  return {
    dragged,
    /** The milestones whose new status is on its way. */
    savingIds,
    /** The milestone that the keyboard has moved, and stays at. */
    followedId,
    /** Whether a click on a card is one, and not the end of a drag. */
    canNavigate,
    onDragStart: ({ active }: DragStartEvent) => {
      navigableFrom.current = Number.POSITIVE_INFINITY;
      setDragged(find(active.id));
    },
    onDragCancel: end,
    onDragEnd: ({ active, over, activatorEvent }: DragEndEvent) => {
      end();
      setFollowedId(activatorEvent instanceof KeyboardEvent ? String(active.id) : undefined);
      const milestone = find(active.id);
      const status = milestoneStatuses.find((column) => column === over?.id);
      if (readOnly || !milestone || !status || status === milestone.status) return;
      void change(milestone, status);
    },
  };
}
