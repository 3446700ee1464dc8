import type { MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';

/** In the order of the board's columns and of every choice. */
export const MILESTONE_STATUS_COLORS = {
  PENDING: 'blue',
  TESTING: 'yellow',
  DONE: 'teal',
  DROP: 'red',
} as const satisfies Record<MilestoneStatus, string>;

export const milestoneStatuses = Object.keys(MILESTONE_STATUS_COLORS) as MilestoneStatus[];
