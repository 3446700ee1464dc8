/*
 * Checks the rules for single days and for the order of two dates, first on the date helpers alone
 * and then through the form schema that builds on them.
 */
import { expect, test } from 'vitest';
import { isValidMilestoneDate, toMilestoneDate } from './milestone-dates.ts';
import { milestoneFormSchema } from './milestone-form.ts';

test('milestone dates are days of a real calendar, and a milestone ends no earlier than it starts', () => {
  // Only the leap day of 2024 passes: 2023 has none, `2024-2-01` lacks a digit, and the other two
  // are on no calendar.
  const days = ['2024-02-29', '2023-02-29', '2024-13-01', '2024-2-01', '2024-02-30'];
  expect(days.filter(isValidMilestoneDate)).toEqual(['2024-02-29']);
  expect(toMilestoneDate('2025-03-01T23:30:00.000Z')).toBe('2025-03-01');
  expect(() => toMilestoneDate('2025-03')).toThrow(RangeError);

  const form = { title: ' Release ', description: '', status: 'PENDING' };
  const check = (startDate: string, endDate: string) =>
    milestoneFormSchema.safeParse({ ...form, startDate, endDate });
  // The same day for start and end is in order.
  expect(check('2026-01-02', '2026-01-02').data?.title).toBe('Release');
  expect(check('2026-01-02', '').success).toBe(true);
  expect(check('2026-01-02', '2026-01-01').error?.issues[0]?.path).toEqual(['endDate']);
});
