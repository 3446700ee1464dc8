import type { Milestone } from '../../core/data/milestones/milestone-records.ts';

/** The part of a milestone that lies in one week. Columns count from 1 and include the last day. */
export type MilestoneSegment = {
  milestone: Milestone;
  /** The row of its bar, the same in every week. */
  lane: number;
  startColumn: number;
  endColumn: number;
  continuesBefore: boolean;
  continuesAfter: boolean;
};

export type MilestoneWeek = { segments: MilestoneSegment[]; laneCount: number };

type Period = { start: string; end: string };
type Placed = Period & { milestone: Milestone; lane: number };

/** First and last day; a single date makes a single day, and without any there is no period. */
export function periodOf({ startDate, endDate }: Milestone): Period | undefined {
  const start = startDate || endDate;
  const end = endDate || startDate;
  return start && end ? { start: start.slice(0, 10), end: end.slice(0, 10) } : undefined;
}

/** Lays milestones as bars over consecutive days, written YYYY-MM-DD. */
export function layoutMilestoneWeeks(
  days: readonly string[],
  milestones: readonly Milestone[],
): MilestoneWeek[] {
  const placed = placeInLanes(days, milestones);
  const weeks: MilestoneWeek[] = [];
  for (let first = 0; first < days.length; first += 7) {
    const week = days.slice(first, first + 7);
    const segments = placed.flatMap((bar) => segmentOf(bar, week) ?? []);
    weeks.push({ segments, laneCount: Math.max(0, ...segments.map(({ lane }) => lane + 1)) });
  }
  return weeks;
}

/** Each milestone takes the lowest lane that is free from its first day on. */
function placeInLanes(days: readonly string[], milestones: readonly Milestone[]): Placed[] {
  const [firstDay = '', lastDay = ''] = [days[0], days.at(-1)];
  const shown = milestones
    .flatMap((milestone) => {
      const period = periodOf(milestone);
      return period && period.start <= lastDay && period.end >= firstDay ? [{ ...period, milestone }] : [];
    })
    .sort(
      (a, b) =>
        compare(a.start, b.start) || compare(b.end, a.end) || a.milestone.id.localeCompare(b.milestone.id),
    );
  const laneEnds: string[] = [];
  return shown.map((bar) => {
    const free = laneEnds.findIndex((end) => end < bar.start);
    const lane = free === -1 ? laneEnds.length : free;
    laneEnds[lane] = bar.end;
    return { ...bar, lane };
  });
}

function segmentOf({ milestone, lane, start, end }: Placed, week: string[]): MilestoneSegment | undefined {
  const [firstDay = '', lastDay = ''] = [week[0], week.at(-1)];
  if (start > lastDay || end < firstDay) return undefined;
  const continuesBefore = start < firstDay;
  const continuesAfter = end > lastDay;
  return {
    milestone,
    lane,
    startColumn: continuesBefore ? 1 : week.indexOf(start) + 1,
    endColumn: continuesAfter ? week.length : week.indexOf(end) + 1,
    continuesBefore,
    continuesAfter,
  };
}

const compare = (a: string, b: string) => (a < b ? -1 : Number(a > b));
