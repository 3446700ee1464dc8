/*
 * Tests how milestones are laid out as bars over two fixed weeks. Each week is drawn as one short
 * string, so that a test can compare lanes, columns and continuations at a glance.
 */
import { expect, test } from 'vitest';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { layoutMilestoneWeeks } from './milestone-weeks.ts';

/** The two weeks from Sunday, 1 March 2026. */
const days = Array.from({ length: 14 }, (_, index) => `2026-03-${String(index + 1).padStart(2, '0')}`);
/**
 * Only the start carries a time of day, so the tests also cover cutting dates to their first ten
 * characters. A null date stays null.
 */
const milestone = (id: string, start: string | null, end: string | null) =>
  ({ id, startDate: start && `2026-${start}T00:00:00Z`, endDate: end && `2026-${end}` }) as Milestone;

/** Each bar as its id, its lane and its columns, with < and > where it goes on. */
const draw = (...milestones: Milestone[]) =>
  layoutMilestoneWeeks(days, milestones).map(({ segments, laneCount }) => {
    const bars = segments.map(
      ({ milestone: { id }, ...bar }) =>
        `${id}${bar.lane} ${bar.continuesBefore ? '<' : ''}${bar.startColumn}-${bar.endColumn}${bar.continuesAfter ? '>' : ''}`,
    );
    // "1: a0 <1-7>" reads as one lane, with a in lane 0 across the whole week and going on at both
    // sides.
    return `${laneCount}: ${bars.join(', ')}`;
  });

// b starts first and ends on 3 March, before a starts on the 6th, so both fit in lane 0.
test('a milestone keeps its lane over all weeks that it crosses', () => {
  expect(draw(milestone('a', '03-06', '04-10'), milestone('b', '02-20', '03-03'))).toEqual([
    '1: b0 <1-3, a0 6-7>',
    '1: a0 <1-7>',
  ]);
});

// touches starts on the day short ends, which does not free the lane yet, so it opens a third.
// follows starts the day after long ends and gets lane 0.
test('the longer of two takes the upper lane, which is free again only after its last day', () => {
  expect(
    draw(
      milestone('short', '03-02', '03-04'),
      milestone('long', '03-02', '03-05'),
      milestone('touches', '03-04', '03-06'),
      milestone('follows', '03-06', '03-09'),
    ),
  ).toEqual(['3: long0 2-5, short1 2-4, touches2 4-6, follows0 6-7>', '1: follows0 <1-2']);
});

test('a single date makes a single day; what is undated or elsewhere is left out', () => {
  expect(
    draw(milestone('end', null, '03-08'), milestone('none', null, null), milestone('past', '02-01', '02-28')),
  ).toEqual(['0: ', '1: end0 1-1']);
});
