import type { Clock } from '../core/clock.ts';
import type { Milestone, MilestoneStatus } from '../records/executions.ts';
import type { Project } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import { people } from './people.ts';
import { day } from './projects.ts';

type SampleMilestone = {
  id: string;
  title: string;
  description: string;
  status: MilestoneStatus;
  /** Days from today. */
  created: number;
  start: number;
  end: number;
  changed?: { on: number; from: MilestoneStatus; reason: string | null };
};

/** One in each state, their dates around today. */
const milestones: SampleMilestone[] = [
  {
    id: 'mil_offline',
    title: '2.3 オフライン乗船券',
    description: '電波がなくても乗船できること。',
    status: 'DONE',
    created: -50,
    start: -48,
    end: -20,
    changed: { on: -20, from: 'TESTING', reason: '港での確認が終わった。' },
  },
  {
    id: 'mil_widget',
    title: 'Lock screen widget',
    description: 'The ticket without unlocking the phone.',
    status: 'DROP',
    created: -33,
    start: -30,
    end: -12,
    changed: { on: -12, from: 'PENDING', reason: 'Gate readers need a brighter screen.' },
  },
  {
    id: 'mil_summer',
    title: '2.4 여름 성수기',
    description: '7월 18일 첫 배가 뜨기 전에 끝낸다.',
    status: 'TESTING',
    created: -14,
    start: -9,
    end: 12,
    changed: { on: -9, from: 'PENDING', reason: null },
  },
  {
    id: 'mil_waiting',
    title: '2.5 Waiting list',
    description: 'Beds that come free go to the next in line.',
    status: 'PENDING',
    created: -4,
    start: 15,
    end: 43,
  },
];

export function addMilestones(db: Records, project: Project, clock: Clock): Milestone[] {
  return milestones.map(({ created, start, end, changed, ...sample }) => {
    const milestone = db.milestones.add({
      ...sample,
      projectId: project.id,
      startDate: clock.iso(start * day).slice(0, 10),
      endDate: clock.iso(end * day).slice(0, 10),
      createdAt: clock.iso(created * day),
      flowChartSnapshotId: null,
    });
    if (changed) {
      db.milestoneChanges.add({
        milestoneId: milestone.id,
        actorId: people.seoyeon.id,
        fromStatus: changed.from,
        toStatus: milestone.status,
        reason: changed.reason,
        createdAt: clock.iso(changed.on * day),
      });
    }
    return milestone;
  });
}
