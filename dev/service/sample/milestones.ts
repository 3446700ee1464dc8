/*
 * Stores the sample milestones together with the changes of state that led to where they are now.
 * The state itself is not in the table: it is the last entry of the history, so the two cannot
 * disagree. Days become dates through the clock, which keeps the milestones equally far from today
 * whenever the sample is made.
 */
import type { Clock } from '../core/clock.ts';
import type { Milestone, MilestoneStatus } from '../records/executions.ts';
import type { Project } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import { type Person, people } from './people.ts';
import { day } from './projects.ts';

/** Days are counted from today, so titles and texts name no date and no season. */
type SampleMilestone = {
  /**
   * `plans` in executions.ts finds the plans of a milestone by this id.
   */
  id: string;
  title: string;
  description: string;
  /**
   * Negative days lie in the past: -50 is fifty days ago, and 12 is twelve days ahead.
   */
  created: number;
  start: number;
  end: number;
  /**
   * Oldest first, because each change starts from the state that the entry before it reached. An
   * empty history means PENDING.
   */
  history: { on: number; by: Person; to: MilestoneStatus; reason?: string }[];
};

/** One in each state. */
const milestones: SampleMilestone[] = [
  {
    id: 'mil_offline',
    title: '2.3 オフライン乗船券',
    description: '電波がなくても乗船できること。',
    created: -50,
    start: -48,
    end: -20,
    history: [
      { on: -48, by: 'haruto', to: 'TESTING' },
      { on: -20, by: 'haruto', to: 'DONE', reason: '港での確認が終わった。' },
    ],
  },
  {
    id: 'mil_widget',
    title: 'Lock screen widget',
    description: 'The ticket without unlocking the phone.',
    created: -33,
    start: -30,
    end: -12,
    history: [{ on: -12, by: 'seoyeon', to: 'DROP', reason: 'Gate readers need a brighter screen.' }],
  },
  {
    id: 'mil_beds',
    title: '2.4 여권 등록과 침대 선택',
    description: '새로 바뀐 화면을 모든 노선에서 확인한다.',
    created: -14,
    start: -9,
    end: 12,
    history: [{ on: -9, by: 'seoyeon', to: 'TESTING' }],
  },
  {
    id: 'mil_waiting',
    title: '2.5 Waiting list',
    description: 'Beds that come free go to the next in line.',
    created: -4,
    start: 15,
    end: 43,
    history: [],
  },
];

export function addMilestones(db: Records, project: Project, clock: Clock): Milestone[] {
  return milestones.map(({ created, start, end, history, ...sample }) => {
    // The first ten characters of an ISO time are the date, as start and end have no time of day;
    // createdAt keeps its time.
    const dayOf = (days: number) => clock.iso(days * day).slice(0, 10);
    const milestone = db.milestones.add({
      ...sample,
      projectId: project.id,
      status: history.at(-1)?.to ?? 'PENDING',
      startDate: dayOf(start),
      endDate: dayOf(end),
      createdAt: clock.iso(created * day),
      flowChartSnapshotId: null,
    });
    // For mil_offline this gives PENDING to TESTING 48 days ago and TESTING to DONE 20 days ago.
    // The first entry has none before it, so it starts from PENDING.
    for (const [index, { on, by, to, reason = null }] of history.entries()) {
      db.milestoneChanges.add({
        milestoneId: milestone.id,
        actorId: people[by].id,
        fromStatus: history[index - 1]?.to ?? 'PENDING',
        toStatus: to,
        reason,
        createdAt: clock.iso(on * day),
      });
    }
    return milestone;
  });
}
