import { formatLocalDate } from '../../core/data/public-holidays.ts';

/** The first day of the month that is `steps` months away. */
export const monthFrom = (month: Date, steps: number) =>
  new Date(month.getFullYear(), month.getMonth() + steps, 1);

/** Six weeks from the Sunday on or before the first, so that every month takes the same room. */
export function daysShownOf(month: Date): Date[] {
  const firstColumn = month.getDay();
  return Array.from(
    { length: 42 },
    (_, index) => new Date(month.getFullYear(), month.getMonth(), 1 - firstColumn + index),
  );
}

export function lastDayOf(month: Date): string {
  return formatLocalDate(new Date(month.getFullYear(), month.getMonth() + 1, 0));
}
