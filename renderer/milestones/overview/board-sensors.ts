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
import { noAnnouncements } from '../../core/controls/drag/no-announcements.ts';
import { PromptKeyboardSensor } from '../../core/controls/drag/prompt-keyboard-sensor.ts';
import type { MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS } from '../../core/data/milestones/milestones.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/** The column under the pointer; without one, that which the card lies over. */
export const columnBelow: CollisionDetection = (drag) => {
  const below = pointerWithin(drag);
  return below.length > 0 ? below : rectIntersection(drag);
};

const steps: Record<string, number> = { ArrowRight: 1, ArrowLeft: -1 };
const pointer = { activationConstraint: { distance: 5 } };
const keyboardCodes = { start: ['Space'], cancel: ['Escape'], end: ['Space', 'Enter'] };

/**
 * A card is dragged by a pressed pointer that moves, or with Space, as a click and Enter open its milestone. An arrow
 * key takes it to the next column, which `onStep` names.
 */
export function useBoardSensors(onStep: (step: number) => MilestoneStatus | undefined) {
  const keyboard = useMemo(() => {
    const coordinateGetter: KeyboardCoordinateGetter = (event, { currentCoordinates, context }) => {
      const step = steps[event.code];
      if (!step) return undefined;
      event.preventDefault();
      const status = onStep(step);
      // Measured here, as the drag kit's own measures are one frame late.
      const column = status && context.droppableContainers.get(status)?.node.current;
      return column ? { ...currentCoordinates, x: column.getBoundingClientRect().left } : undefined;
    };
    return { coordinateGetter, keyboardCodes };
  }, [onStep]);
  return useSensors(useSensor(PointerSensor, pointer), useSensor(PromptKeyboardSensor, keyboard));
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
