/*
 * Turns the counts kept by status into named result counts, and a count into its share of a total.
 */
import type { MilestoneStats } from '../../core/data/milestones/milestones.ts';

export type ResultCounts = {
  total: number;
  passed: number;
  failed: number;
  untested: number;
  executed: number;
};

export function readResultCounts({ statuses }: MilestoneStats): ResultCounts {
  const { SUCCESS: passed = 0, FAIL: failed = 0, PENDING: untested = 0 } = statuses;
  // A given total wins; without one, 3 passed, 1 failed and 2 untested make 6.
  const { total = passed + failed + untested } = statuses;
  return { total, passed, failed, untested, executed: passed + failed };
}

/** In whole percent. */
export const shareOf = (count: number, total: number) => (total > 0 ? Math.round((count / total) * 100) : 0);
