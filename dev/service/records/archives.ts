/*
 * Describes two kinds of frozen copies of a project's design flow: snapshots, and flow charts that
 * also keep test results. Titles, texts and image addresses are written into the row itself, next
 * to the ids they came from. Both reuse the connections of `Diagram`, and both tables hang on the
 * project.
 */
import type { Row, TableRules } from '../core/table.ts';
import type { RecordStatus, StepStatus } from './executions.ts';

export type Diagram = {
  designs: { id: string; title: string; imageUrl: string | null; displayOrder: number }[];
  /**
   * A connection knows its two designs only by id, so it means nothing without the designs copied
   * along with it.
   */
  connections: { id: string; sourceDesignSnapshotId: string; targetDesignSnapshotId: string }[];
};

export type SnapshotTestCase = {
  id: string;
  title: string;
  /**
   * The optional fields may be left out altogether. From `caseNumber` down to `references` the
   * fields are always there and hold null when they have no value.
   */
  sectionTitle?: string;
  description?: string;
  preconditions?: string;
  steps: {
    id: string;
    title: string;
    descriptionHTML: string;
    expectedResultHTML: string;
    designIds: string[];
  }[];
  designReferences: { id: string; title: string | null; imageUrl: string | null; inScope: boolean }[];
  caseNumber: number | null;
  type: string | null;
  priority: string | null;
  status: string | null;
  version: string | null;
  references: string | null;
  platform: string[];
  labels: string[];
};

export type SnapshotDesign = {
  id: string;
  title: string;
  imageUrl: string | null;
  description: string | null;
  createdAt: string;
  updatedAt: string;
  rules: { id: string; ruleGroupTitle?: string; description: string }[];
  /**
   * The link between designs and test cases is held on both sides, here and in the `designIds` of
   * the steps, so a writer has to keep the two in agreement.
   */
  testCaseIds: string[];
};

/** A saved state of a project's design flow; never changed. */
export type Snapshot = Row & {
  projectId: string;
  version: number;
  title: string;
  createdById: string;
  filterTags: { id: string; name: string }[];
  designs: SnapshotDesign[];
  connections: Diagram['connections'];
  testCases: SnapshotTestCase[];
};

export type ArchivedTestCase = {
  id: string;
  platform: string;
  resultStatus: RecordStatus;
  title: string;
  description: string;
  testPlanTitle: string;
  runnerName: string;
  sectionTitle: string;
  testerName: string;
  steps: {
    /**
     * The source ids may be missing. The step can still be shown, as its texts are copied below.
     */
    sourceStepResultId?: string;
    sourceTestCaseStepId?: string;
    displayOrder: number;
    status: StepStatus;
    title: string;
    descriptionHTML: string;
    expectedResultHTML: string;
    designTitle: string;
    designImageUrl: string;
  }[];
  memos: { sourceMemoId: string; authorName: string; createdAt: string; contentHTML: string }[];
};

/** What a milestone looked like when it was completed. */
export type FlowChart = Row & {
  projectId: string;
  title: string;
  archivedAt: string;
  designs: {
    id: string;
    title: string;
    description: string;
    /**
     * Unlike in `SnapshotDesign`, description and image address cannot be null here, so a writer
     * needs some string for a design that lacks them.
     */
    imageUrl: string;
    displayOrder: number;
    prds: { id: string; ruleGroupTitle: string; description: string }[];
    testCaseIds: string[];
  }[];
  connections: Diagram['connections'];
  testCases: ArchivedTestCase[];
};

/**
 * Snapshots are ordered newest first, while flow charts set no order.
 */
export const snapshots: TableRules<Snapshot> = {
  prefix: 'snp',
  belongsTo: { projectId: 'projects' },
  order: 'newest',
  missing: 'api.error.snapshot.notFound',
};
export const flowCharts: TableRules<FlowChart> = {
  prefix: 'flw',
  belongsTo: { projectId: 'projects' },
  missing: 'api.error.flowChart.notFound',
};
