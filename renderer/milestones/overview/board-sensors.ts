import {
  type CollisionDetection,
  type KeyboardCoordinateGetter,
  PointerSensor,
  pointerWithin,
  rectIntersection,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { useMemo } from 'react';
import type { MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS } from '../../core/data/milestones/milestones.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { noAnnouncements } from '../../testcases/tree/drag/no-announcements.ts';
import { PromptKeyboardSensor } from '../../testcases/tree/drag/prompt-keyboard-sensor.ts';
import { milestoneStatuses } from './milestone-status-colors.ts';

/** The column under the pointer; without one, that which the card lies over. */
export const columnBelow: CollisionDetection = (drag) => {
  const below = pointerWithin(drag);
  return below.length > 0 ? below : rectIntersection(drag);
};

const steps: Record<string, number> = { ArrowRight: 1, ArrowLeft: -1 };

/** Each arrow key takes the card one column on. */
const toNextColumn: KeyboardCoordinateGetter = (event, { currentCoordinates, context }) => {
  const step = steps[event.code];
  if (!step) return undefined;
  event.preventDefault();
  const { over, active, droppableRects } = context;
  const status: MilestoneStatus = over?.id ?? active?.data.current?.status;
  const next = milestoneStatuses[milestoneStatuses.indexOf(status) + step];
  const column = next && droppableRects.get(next);
  return column && { ...currentCoordinates, x: column.left };
};

/** A press opens the milestone unless the pointer moves on; Enter does too, so that Space takes the card up. */
export function useBoardSensors() {
  return useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: 5 } }),
    useSensor(PromptKeyboardSensor, {
      coordinateGetter: toNextColumn,
      keyboardCodes: { start: ['Space'], cancel: ['Escape'], end: ['Space', 'Enter'] },
    }),
  );
}

/** Tells those who can't see the board how to drag, and over which column a card is. */
export function useBoardAccess() {
  const { t } = useTranslation();
  return useMemo(
    () => ({
      screenReaderInstructions: { draggable: t('milestones.dragToChangeStatus') },
      announcements: {
        ...noAnnouncements,
        onDragOver: ({ over }: { over: { id: string | number } | null }) =>
          over ? t(MILESTONE_STATUS_KEYS[over.id as MilestoneStatus]) : undefined,
      },
    }),
    [t],
  );
}
