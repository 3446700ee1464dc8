/*
 * Describes the records of milestone testing and what is sent to create, filter or change them.
 * The ids link upwards: a test record names its runner, a runner its plan and a plan its
 * milestone. Step results name no record, so whoever holds them has to know which one they were
 * read for. Plans, runners and records carry an `updatedAt` that serves as their version; a
 * milestone has none, and its status is compared instead.
 */
import type { Paged } from '../paged.ts';
import type { StatusVersion, UpdatedAt } from '../version-tokens.ts';

/**
 * `DONE` and `DROP` count as finished. `PENDING` is a word of `RecordStatus` too, where it speaks
 * of a test result.
 */
export type MilestoneStatus = 'PENDING' | 'TESTING' | 'DONE' | 'DROP';

/** What a user writes of a milestone: all that its forms store. */
export type MilestoneContent = {
  title: string;
  /**
   * Null shows as an empty field, and the form gives back an empty text, not null.
   */
  description: string | null;
  /**
   * Also the version of the milestone: a change of status is sent with the status that was seen
   * before.
   */
  status: MilestoneStatus;
  /** Only the first ten characters are the date; `toMilestoneDate` reads them. */
  startDate: string | null;
  /**
   * Null when left open. It is cut to its day as `startDate` is.
   */
  endDate: string | null;
};

export type Milestone = MilestoneContent & {
  id: string;
  projectId: string;
  /**
   * Optional, so a reader has to cope with a milestone that comes without its counts.
   */
  testCaseRecordCount?: number;
  testCaseResolvedCount?: number;
  flowChartSnapshotId: string | null;
};

/**
 * The key belongs to one intended creation: sending the same input again needs the same key, and
 * another milestone a new one.
 */
export type MilestoneCreateInput = MilestoneContent & { projectId: string; idempotencyKey: string };

export type TestPlatform = 'WEB' | 'IOS' | 'ANDROID';

export type TestPlan = {
  id: string;
  projectId: string;
  milestoneId: string;
  platform: TestPlatform;
  title: string;
  description: string;
  runnerCount?: number;
  milestone?: Pick<Milestone, 'status'>;
  createdAt: string;
  /**
   * Goes back as `expectedUpdatedAt` when the plan is changed, so it must come from the same
   * reading as the other fields.
   */
  updatedAt: UpdatedAt;
};

export type TestPlanCreateInput = Pick<
  TestPlan,
  'projectId' | 'milestoneId' | 'title' | 'description' | 'platform'
> & { testCaseIds?: string[]; idempotencyKey: string };

export type RecordStatus = 'SUCCESS' | 'FAIL' | 'PENDING';

/** One pass over a chosen set of test cases. */
export type TestRunner = {
  id: string;
  projectId: string;
  testPlanId: string;
  name: string;
  description: string;
  /** User id of the assigned tester. */
  managerId: string | null;
  manager: { name: string; email: string; profileImageUrl: string | null } | null;
  _count?: { testCaseRecords: number };
  /**
   * Partial: a status without a number may be missing.
   */
  statusCounts?: Partial<Record<RecordStatus, number>>;
  createdAt: string;
  updatedAt: UpdatedAt;
};

export type TestRunnerCreateInput = Pick<TestRunner, 'projectId' | 'testPlanId' | 'name' | 'description'> & {
  /**
   * May be left out or null, as a runner can be without a tester.
   */
  managerId?: string | null;
  idempotencyKey: string;
};

export type TestRunnerFilter = {
  projectId: string;
  testPlanId?: string;
  milestoneId?: string;
  page?: number;
  size?: number;
};

/** The result of one test case in one runner. */
export type MilestoneTestcaseRecord = {
  id: string;
  projectId: string;
  testRunnerId: string;
  testCaseId: string;
  status: RecordStatus;
  statusVersion: StatusVersion;
  testerId: string | null;
  tester: { name?: string; email?: string; profileImageUrl: string | null } | null;
  updatedAt: UpdatedAt;
  testCase?: {
    id: string;
    title: string;
    caseNumber: number | null;
    labels: string[];
    priority: string | null;
    testCaseSection: { id: string; title: string } | null;
  };
};

export type TestRecordPage = Paged<MilestoneTestcaseRecord> & {
  /** Those of the whole list, where they are known. */
  statusCounts: Record<RecordStatus, number> | undefined;
};

export type TestRecordFilter = {
  projectId: string;
  testRunnerId?: string;
  testPlanId?: string;
  milestoneId?: string;
  testCaseId?: string;
  page?: number;
  size?: number;
};

/** Creates the record of this runner and test case, or changes it. */
export type TestRecordInput = {
  projectId: string;
  testRunnerId: string;
  testCaseId: string;
  status?: RecordStatus;
  testerId?: string | null;
  /**
   * The version on which the change is based; optional, since a record that is yet to be created
   * has none.
   */
  expectedUpdatedAt?: UpdatedAt;
  comment?: string;
};

export type StepResultStatus = 'READY' | 'PASSED' | 'FAILED' | 'BLOCKED' | 'RETEST' | 'SKIP';

export type MilestoneTestcaseStepResult = {
  id: string;
  /**
   * Can be null, so only `id` identifies a step result.
   */
  testCaseStepId: string | null;
  title: string | null;
  descriptionHTML: string | null;
  expectedResultHTML: string | null;
  status: StepResultStatus;
  statusVersion: StatusVersion;
  designTitleSnapshot: string | null;
  designImageUrlSnapshot: string | null;
  updatedAt: UpdatedAt;
};
