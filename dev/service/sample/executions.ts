/*
 * Gives the sample milestones their test plans, runners and results. Each runner takes the test
 * cases of one section and makes a record for each, and a tester's verdict is written to the steps
 * first and then to the record. Milestones are created here too, but the test cases and their
 * sections must already be stored.
 */
import type { Clock } from '../core/clock.ts';
import type { StepStatus, TestPlan, TestRecord } from '../records/executions.ts';
import type { Project } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import { completeMilestone } from '../resources/milestones/milestones.ts';
import { resultsOf, statusOf } from '../resources/milestones/step-results.ts';
import { addRecord, judge } from '../resources/milestones/test-records.ts';
import { addMilestones } from './milestones.ts';
import { people } from './people.ts';
import { day } from './projects.ts';

/** What the people who test write about a step that failed. */
const failures = {
  seoyeon: '마지막 단계에서 30초를 기다려도 화면이 바뀌지 않는다. 세 번 중 두 번 재현된다.',
  haruto: '最後の手順で30秒待っても画面が変わらない。3回中2回再現する。',
};
/**
 * A tester has to be a key of `people` as well, because the id is read from there.
 */
type Tester = keyof typeof failures;

type SampleRunner = {
  name: string;
  /**
   * Also the tester who judges. Without a manager the records of the runner stay untried, whatever
   * its verdicts say.
   */
  manager?: Tester;
  /** The section whose test cases are run. */
  section: string;
  /** How the last step of each test case ended, over and over; null is not tried yet. */
  verdicts: (StepStatus | null)[];
};
type SamplePlan = Pick<TestPlan, 'title' | 'platform' | 'description'> & { runners: SampleRunner[] };

/**
 * Repeats after five, so the sixth test case passes like the first and the eighth fails like the
 * third.
 */
const underWay = ['PASSED', 'PASSED', 'FAILED', 'PASSED', null] satisfies SampleRunner['verdicts'];

/**
 * The keys are the ids in milestones.ts. mil_widget and mil_waiting have no entry and so get no
 * plans.
 */
const plans: Record<string, SamplePlan[]> = {
  mil_offline: [
    {
      title: 'iOS',
      platform: 'IOS',
      description: '改札と機内モード',
      runners: [
        {
          name: '港の改札',
          manager: 'haruto',
          section: '乗船券',
          verdicts: ['PASSED', 'PASSED', 'PASSED', 'FAILED'],
        },
      ],
    },
  ],
  mil_beds: [
    {
      title: 'iOS 회귀 테스트',
      platform: 'IOS',
      description: '출시 후보마다 한 번씩',
      runners: [
        { name: '가입', manager: 'seoyeon', section: '휴대폰 인증', verdicts: underWay },
        { name: '결제', manager: 'seoyeon', section: '결제 수단', verdicts: underWay },
        { name: '遅延', manager: 'haruto', section: '便の変更', verdicts: underWay },
      ],
    },
    {
      title: 'Android regression',
      platform: 'ANDROID',
      description: '',
      runners: [
        { name: 'Devices', manager: 'haruto', section: 'Devices', verdicts: underWay },
        { name: 'Settings', section: 'Settings', verdicts: [null] },
        { name: 'Tonight', manager: 'haruto', section: 'Tonight, by itself', verdicts: [null] },
      ],
    },
    { title: 'Web', platform: 'WEB', description: '予約と支払いだけ', runners: [] },
    {
      title: 'Lost and found',
      platform: 'WEB',
      description: 'Every night, by itself',
      runners: [{ name: 'Staging', section: 'Lost and found', verdicts: [null] }],
    },
  ],
};

/** Milestones with plans, runners and results; the completed one has its archive. */
export function addExecutions(db: Records, project: Project, clock: Clock): void {
  for (const milestone of addMilestones(db, project, clock)) {
    const isDone = milestone.status === 'DONE';
    // Results of the finished milestone date from 20 days ago, the day on which it ended; those of
    // the others from yesterday.
    clock.back((isDone ? 20 : 1) * day, () => {
      for (const { runners, ...fields } of plans[milestone.id] ?? []) {
        const place = { projectId: project.id, milestoneId: milestone.id };
        const plan = db.testPlans.add({ ...fields, ...place, testCaseIds: [] });
        for (const runner of runners) addRunner(db, project, plan, runner);
      }
      // Comes after the runners, so that the results are there when the milestone is completed,
      // and inside clock.back, so that the time of completion lies in the past too.
      if (isDone) completeMilestone(db, milestone, clock.iso());
    });
  }
}

function addRunner(
  db: Records,
  project: Project,
  { id: testPlanId, milestoneId }: TestPlan,
  { name, manager, section: title, verdicts }: SampleRunner,
): void {
  const projectId = project.id;
  const managerId = manager ? people[manager].id : null;
  const runner = db.testRunners.add({
    projectId,
    milestoneId,
    testPlanId,
    name,
    description: '',
    managerId,
  });
  // The title has to match a section of this project exactly. Test cases are taken by the id of
  // that section, so those in sections below it are not run.
  const section = db.testCaseSections.where({ projectId, title }).first();
  const testCases = db.testCases.where({ testCaseSectionId: section?.id ?? null }).all();
  for (const [index, testCase] of testCases.entries()) {
    const record = addRecord(db, project, { testRunnerId: runner.id, testCaseId: testCase.id });
    // The index wraps around: with four verdicts, test case 5 gets the first one again.
    const verdict = verdicts[index % verdicts.length];
    // A null verdict leaves the record as addRecord made it.
    if (verdict && manager) judgeSteps(db, record, verdict, manager);
  }
}

/**
 * The verdict belongs to the last step and the steps before it pass: FAILED on three steps gives
 * PASSED, PASSED, FAILED. The status of the record is derived from these by statusOf, so the two
 * agree.
 */
function judgeSteps(db: Records, record: TestRecord, verdict: StepStatus, tester: Tester): void {
  const steps = resultsOf(db, record);
  const statuses = steps.map((_, index) => (index === steps.length - 1 ? verdict : 'PASSED'));
  for (const [index, step] of steps.entries()) {
    db.stepResults.change(step, { status: statuses[index], statusVersion: 1 });
  }
  const testerId = people[tester].id;
  judge(db, record, { status: statusOf(statuses), testerId });
  // The memo is in the language of the tester. Its text is put into the HTML unescaped, so
  // `failures` must hold no characters that HTML would read as markup.
  if (verdict === 'FAILED') {
    db.memos.add({ recordId: record.id, authorId: testerId, contentHTML: `<p>${failures[tester]}</p>` });
  }
}
