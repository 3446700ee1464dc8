import type { Design } from '../designs/design-records.ts';
import type { DesignTagFilter } from '../designs/design-tag-filter.ts';
import type { FlowChartConnection } from '../designs/flow-chart-snapshots.ts';
import type { WorkspaceRevision } from '../version-tokens.ts';

/** A saved flow. A design's id in it is the one by which the saved design is read. */
type SnapshotDiagram = {
  designs: { id: string; title: string; imageUrl: string | null; displayOrder: number }[];
  connections: FlowChartConnection[];
};

type SavedSnapshot = {
  version: number;
  title: string;
  createdAt: string;
  createdBy: { name?: string } | null;
  /** Missing where the service doesn't tell. */
  designCount?: number;
  testCaseCount?: number;
  /** Null when the service can't show it although designs were saved. */
  diagram: SnapshotDiagram | null;
};

export type ProjectSnapshotSummary = SavedSnapshot & { id: string; isLatest: boolean };

export type SnapshotPage = { data: ProjectSnapshotSummary[]; pagination: { totalPages: number } };

export type ProjectSnapshot = SavedSnapshot & {
  schemaVersion: number;
  /** Recorded from format 4 on. */
  scope?: { filterTags: { id: string; name: string }[] };
  testCases: { id: string; title: string; sectionTitle?: string; status?: string }[];
};

export type SnapshotStep = {
  id: string;
  title: string;
  descriptionHTML: string;
  expectedResultHTML: string;
  designIds: string[];
};

export type SnapshotDesignReference = {
  id: string;
  title: string | null;
  imageUrl: string | null;
  /** Only designs of the snapshot's scope have an archived image. */
  inScope: boolean;
};

export type SnapshotTestCase = {
  id: string;
  title: string;
  sectionTitle?: string;
  /** Rich text when it holds a tag, else plain text. */
  description?: string;
  preconditions?: string;
  steps: SnapshotStep[];
  designReferences: SnapshotDesignReference[];
  caseNumber: number | null;
  type: string | null;
  priority: string | null;
  status: string | null;
  platform: string[];
  version: string | null;
  labels: string[];
  references: string | null;
};

export type SnapshotDesignDetail = {
  snapshot: { id: string; version: number; title: string; createdAt: string };
  design: {
    title: string;
    imageUrl: string | null;
    description: string | null;
    createdAt: string;
    updatedAt: string;
  };
  rules: { id: string; ruleGroupTitle?: string; description: string }[];
  testCases: SnapshotTestCase[];
};

export type SnapshotTestCaseDetail = {
  snapshot: { version: number; title: string; createdAt: string };
  testCase: SnapshotTestCase;
};

/** Names what the user saw, so that the service saves nothing else. */
export type SnapshotCreateRequest = {
  title: string;
  expectedWorkspaceRevision: WorkspaceRevision;
  visibleDesignIds: string[];
  expectedDesignImages: Pick<Design, 'id' | 'imageKey' | 'imageUrl'>[];
  idempotencyKey: string;
  filter: DesignTagFilter;
};
