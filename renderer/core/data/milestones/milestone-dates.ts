import { z } from 'zod';

/** Whether the text is the day of a real calendar, written YYYY-MM-DD. */
export function isValidMilestoneDate(text: string): boolean {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(text)) return false;
  const midnight = new Date(`${text}T00:00:00.000Z`);
  return !Number.isNaN(midnight.getTime()) && midnight.toISOString().startsWith(text);
}

export const strictMilestoneDateSchema = z.string().trim().length(10).refine(isValidMilestoneDate);

/** The day of a stored date, which may carry a time. */
export function toMilestoneDate(value: string | Date): string {
  const day = (value instanceof Date ? value.toISOString() : value).slice(0, 10);
  if (!isValidMilestoneDate(day)) throw new RangeError('Invalid milestone date value');
  return day;
}

/** The day to show. One that can't be read counts as missing, as an error would take the whole screen away. */
export function shownMilestoneDate(value: string | null): string | undefined {
  const day = value?.slice(0, 10);
  return day && isValidMilestoneDate(day) ? day : undefined;
}
