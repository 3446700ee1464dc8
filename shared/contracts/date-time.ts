import { z } from 'zod';

const form =
  /^(\d{4}-(?:0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01]))T(?:[01]\d|2[0-3]):[0-5]\d(?::[0-5]\d(?:\.\d+)?)?(?:Z|[+-](?:[01]\d|2[0-3]):[0-5]\d)$/;

function isOffsetDateTime(text: string): boolean {
  const [, date, day] = form.exec(text) ?? [];
  // `Date` turns a day that the month lacks into one of the next month.
  return date !== undefined && new Date(`${date}T00:00:00Z`).getUTCDate() === Number(day);
}

/** A date-time with its offset. Unlike in the schema library's own check, seconds may be left out. */
export const OffsetDateTime = z.string().refine(isOffsetDateTime, 'Invalid date-time');

/** A date-time in UTC, ending in `Z`. */
export const DateTime = z
  .string()
  .refine((text) => text.endsWith('Z') && isOffsetDateTime(text), 'Invalid date-time');
