/*
 * Defines the rows of test execution and the rules for their tables. A milestone holds plans, a
 * plan holds runners, and a runner holds the records of its test cases; step results and memos
 * hang from a record. Lower rows repeat the ids of what stands above them, so a record names its
 * project, milestone and plan without a walk up the chain. Each rules object is typed by its row,
 * and records.ts opens a table for it under its export name.
 */
import type { Row, TableRules } from '../core/table.ts';

export type MilestoneStatus = 'PENDING' | 'TESTING' | 'DONE' | 'DROP';

export type Milestone = Row & {
  projectId: string;
  title: string;
  description: string | null;
  status: MilestoneStatus;
  startDate: string | null;
  endDate: string | null;
  /** The archive that was made when the milestone became DONE. */
  flowChartSnapshotId: string | null;
};

export type MilestoneChange = Row & {
  milestoneId: string;
  actorId: string;
  fromStatus: MilestoneStatus;
  toStatus: MilestoneStatus;
  reason: string | null;
};

export type TestPlan = Row & {
  projectId: string;
  milestoneId: string;
  platform: 'WEB' | 'IOS' | 'ANDROID';
  title: string;
  description: string;
  /** Chosen when the plan was made; no reply shows them. */
  testCaseIds: string[];
};

export type TestRunner = Row & {
  projectId: string;
  milestoneId: string;
  testPlanId: string;
  name: string;
  description: string;
  managerId: string | null;
};

export type RecordStatus = 'SUCCESS' | 'FAIL' | 'PENDING';
export type StepStatus = 'READY' | 'PASSED' | 'FAILED' | 'BLOCKED' | 'RETEST' | 'SKIP';

/** How one test case did in one runner. */
export type TestRecord = Row & {
  projectId: string;
  milestoneId: string;
  testPlanId: string;
  testRunnerId: string;
  testCaseId: string;
  status: RecordStatus;
  /**
   * Kept beside the status so that a later change can be noticed; RecordState in web-automation.ts
   * copies both.
   */
  statusVersion: number;
  testerId: string | null;
};

/** A step as it read when it was judged; later edits of the test case leave it alone. */
export type StepResult = Row & {
  recordId: string;
  /**
   * May be null; the texts below are the result's own, so it can be read without the step.
   */
  testCaseStepId: string | null;
  title: string | null;
  descriptionHTML: string | null;
  expectedResultHTML: string | null;
  status: StepStatus;
  statusVersion: number;
  designTitleSnapshot: string | null;
  designImageUrlSnapshot: string | null;
  displayOrder: number;
};

export type Memo = Row & {
  recordId: string;
  authorId: string;
  contentHTML: string;
  /** The web run whose result it tells. */
  webRunId?: string;
};

/**
 * Not exported, because records.ts spreads this module's exports into its tables and would open
 * this fragment as one too.
 */
const project = { projectId: 'projects' };

export const milestones: TableRules<Milestone> = {
  prefix: 'mil',
  belongsTo: project,
  order: 'newest',
  missing: 'api.error.milestone.notFound',
};
export const milestoneChanges: TableRules<MilestoneChange> = {
  prefix: 'mch',
  belongsTo: { milestoneId: 'milestones' },
  order: 'newest',
};
export const testPlans: TableRules<TestPlan> = {
  prefix: 'pln',
  belongsTo: { ...project, milestoneId: 'milestones' },
  missing: 'api.error.testPlan.notFound',
};
export const testRunners: TableRules<TestRunner> = {
  prefix: 'run',
  belongsTo: { ...project, milestoneId: 'milestones', testPlanId: 'testPlans' },
  missing: 'api.error.testRunner.notFound',
};
export const testRecords: TableRules<TestRecord> = {
  prefix: 'rec',
  belongsTo: {
    ...project,
    milestoneId: 'milestones',
    testPlanId: 'testPlans',
    testRunnerId: 'testRunners',
    testCaseId: 'testCases',
  },
  missing: 'api.error.testRecord.notFound',
};
/**
 * `testCaseStepId` is not among the owners, so these rules tie a result to its record alone.
 */
export const stepResults: TableRules<StepResult> = {
  prefix: 'srs',
  belongsTo: { recordId: 'testRecords' },
  order: 'displayOrder',
};
/**
 * `webRunId` is indexed and not an owner, as a memo may have no web run.
 */
export const memos: TableRules<Memo> = {
  prefix: 'mem',
  belongsTo: { recordId: 'testRecords' },
  indexed: ['webRunId'],
  order: 'newest',
};
