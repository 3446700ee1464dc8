import { type MouseEvent, type PointerEvent, useEffect, useState } from 'react';

export type DayRange = { startDate: string; endDate: string };

const rangeOf = (one: string, other: string): DayRange =>
  one < other ? { startDate: one, endDate: other } : { startDate: other, endDate: one };

/** Days of a calendar picked by dragging across them, or one of them with the keyboard. */
export function useDaySelection(onSelect: ((range: DayRange) => void) | undefined) {
  const [drag, setDrag] = useState<{ anchor: string; current: string }>();

  useEffect(() => {
    const giveUp = () => setDrag(undefined);
    const ends = ['pointerup', 'pointercancel', 'blur'];
    for (const end of ends) window.addEventListener(end, giveUp);
    return () => {
      for (const end of ends) window.removeEventListener(end, giveUp);
    };
  }, []);

  return {
    /** What is being dragged across right now. */
    selected: drag && rangeOf(drag.anchor, drag.current),
    dayHandlers: (day: string) => ({
      onPointerDown: (event: PointerEvent) => {
        if (event.button === 0) setDrag({ anchor: day, current: day });
      },
      onPointerEnter: (event: PointerEvent) => {
        if (drag) setDrag(event.buttons & 1 ? { ...drag, current: day } : undefined);
      },
      onPointerUp: () => {
        if (!drag) return;
        setDrag(undefined);
        onSelect?.(rangeOf(drag.anchor, day));
      },
      // Only the first day of the drag cancels it: the press that starts it also takes the focus from another day.
      onBlur: () => {
        if (drag?.anchor === day) setDrag(undefined);
      },
      onClick: (event: MouseEvent) => {
        const isByKeyboard = event.detail === 0;
        if (isByKeyboard) onSelect?.(rangeOf(day, day));
      },
    }),
  };
}
