import { type KeyboardEvent, useState } from 'react';

const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

/** Makes the days of a calendar a single tab stop; the arrow keys move between them. */
export function useDayFocus(days: readonly string[], firstStop: string) {
  const [focused, setFocused] = useState(firstStop);
  const stop = days.includes(focused) ? focused : firstStop;
  return (day: string) => ({
    tabIndex: day === stop ? 0 : -1,
    'data-day': day,
    onFocus: () => setFocused(day),
    onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
      const next = days[days.indexOf(day) + (steps[event.key] ?? 0)];
      if (!next || next === day) return;
      event.preventDefault();
      event.currentTarget.closest('[data-days]')?.querySelector<HTMLElement>(`[data-day="${next}"]`)?.focus();
    },
  });
}
