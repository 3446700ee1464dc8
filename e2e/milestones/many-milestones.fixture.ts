import type { Service } from '../../dev/service/service.ts';

const statuses = ['PENDING', 'TESTING', 'DONE', 'DROP'] as const;

/** Fills the sample's project up to this many milestones, of each status in turn. */
export function fillUpMilestones({ control }: Service, count: number): void {
  const { milestones } = control.records;
  const projectId = 'prj_dalmuri';
  for (let number = milestones.where({ projectId }).count(); number < count; number += 1) {
    milestones.add({
      projectId,
      title: `Milestone ${number}`,
      description: null,
      status: statuses[number % statuses.length] ?? 'PENDING',
      startDate: null,
      endDate: '2030-01-31',
      flowChartSnapshotId: null,
    });
  }
}
