import type { DragCancelEvent, DragEndEvent, DragStartEvent } from '@dnd-kit/core';
import { notifications } from '@mantine/notifications';
import { useCallback, useRef, useState } from 'react';
import { useMoveMilestone } from '../../core/data/milestones/change-milestone.ts';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS } from '../../core/data/milestones/milestones.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { milestoneStatuses } from './milestone-status-colors.ts';

/** The release of a dragged card ends in a click that is not meant to open it. */
const clickDelay = 150;

/** Follows a card over the board and gives its milestone the status of the column where it is dropped. */
export function useStatusDrag(milestones: readonly Milestone[], readOnly: boolean) {
  const { t } = useTranslation();
  const { mutateAsync: update } = useMoveMilestone();
  const [dragged, setDragged] = useState<Milestone>();
  const [followedId, setFollowedId] = useState<string>();
  const [savingIds, setSavingIds] = useState<readonly string[]>([]);
  const navigableFrom = useRef(0);
  const canNavigate = useCallback(() => performance.now() >= navigableFrom.current, []);
  /** The column to which the keyboard has taken the card; the drag kit reports it too late for quick keys. */
  const keyedStatus = useRef<MilestoneStatus>(undefined);
  const step = useCallback((by: number) => {
    const next =
      keyedStatus.current && milestoneStatuses[milestoneStatuses.indexOf(keyedStatus.current) + by];
    if (next) keyedStatus.current = next;
    return next;
  }, []);
  const find = (id: string | number) => milestones.find((milestone) => milestone.id === id);

  function end(isByKeyboard: boolean): void {
    setDragged(undefined);
    // Only a drag by pointer ends with a click that has to be ignored.
    navigableFrom.current = isByKeyboard ? 0 : performance.now() + clickDelay;
  }

  async function change(seen: Milestone, status: MilestoneStatus) {
    const { id, title } = seen;
    setSavingIds((ids) => [...ids, id]);
    if (await awaitSuccess(update({ seen, change: { status } }))) {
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
    /** Takes the dragged card so many columns on and names the one that it comes to. */
    step,
    /** False for a click that only ends a drag. */
    canNavigate,
    onDragStart: ({ active }: DragStartEvent) => {
      navigableFrom.current = Number.POSITIVE_INFINITY;
      const milestone = find(active.id);
      keyedStatus.current = milestone?.status;
      setDragged(milestone);
    },
    onDragCancel: ({ activatorEvent }: DragCancelEvent) => end(activatorEvent instanceof KeyboardEvent),
    onDragEnd: ({ active, over, activatorEvent }: DragEndEvent) => {
      const isByKeyboard = activatorEvent instanceof KeyboardEvent;
      end(isByKeyboard);
      setFollowedId(isByKeyboard ? String(active.id) : undefined);
      const milestone = find(active.id);
      const target = isByKeyboard ? keyedStatus.current : over?.id;
      const status = milestoneStatuses.find((column) => column === target);
      if (readOnly || !milestone || !status || status === milestone.status) return;
      void change(milestone, status);
    },
  };
}
