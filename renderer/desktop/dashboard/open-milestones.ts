import type { Milestone } from '../../core/data/milestones/milestone-records.ts';

const order = ({ status, startDate, endDate }: Milestone) =>
  `${status === 'TESTING' ? 0 : 1} ${startDate || endDate || '9999'}`;

/** The open milestones: those under way, then the planned ones, the earliest first and the undated last. */
export function openMilestonesOf(milestones: readonly Milestone[]): Milestone[] {
  return milestones
    .filter(({ status }) => status === 'TESTING' || status === 'PENDING')
    .sort((a, b) => (order(a) < order(b) ? -1 : 1));
}
