import type { HierarchyVersion, UpdatedAt } from '../version-tokens.ts';

export type DesignRef = { id: string; title: string; imageUrl: string | null };

export type SectionRef = { id: string; title: string };

/** A test case as snapshots and lists carry it, without its steps. */
export type TestCase = {
  id: string;
  projectId: string;
  /** Given by the service; null until it has answered the create. */
  caseNumber: number | null;
  testCaseSectionId: string | null;
  testCaseSection: SectionRef | null;
  creatorId: string | null;
  title: string;
  description: string | null;
  type: string | null;
  priority: string | null;
  status: string | null;
  version: string | null;
  platform: string[];
  labels: string[];
  references: string | null;
  preconditions: string | null;
  designs: DesignRef[];
  displayOrder: number;
  createdAt: string;
  updatedAt: UpdatedAt;
};

export type TestCaseStep = {
  id: string;
  title: string | null;
  descriptionHTML: string | null;
  expectedResultHTML: string | null;
  designs: DesignRef[];
  design: DesignRef | null;
  designId: string | null;
  displayOrder: number;
};

export type TestCaseDetail = TestCase & { steps: TestCaseStep[] };

export type TestCaseSection = {
  id: string;
  title: string;
  /** Carries the section's colour too. */
  description: string | null;
  parentSectionId: string | null;
  displayOrder: number;
  updatedAt: UpdatedAt;
};

/** Every section and test case of a project, read in one go. */
export type TestCaseHierarchySnapshot = {
  testCases: TestCase[];
  sections: TestCaseSection[];
  total: number;
  totals: { testCases: number };
  snapshotVersion: HierarchyVersion;
};

/** A step as it is written; only a stored one has an id. */
export type TestCaseStepInput = {
  id?: string;
  title: string | null;
  descriptionHTML: string | null;
  expectedResultHTML: string | null;
  designIds: string[];
  displayOrder: number;
};

type TestCaseFields = Pick<
  TestCase,
  | 'title'
  | 'description'
  | 'type'
  | 'priority'
  | 'status'
  | 'version'
  | 'platform'
  | 'labels'
  | 'references'
  | 'preconditions'
  | 'testCaseSectionId'
>;

export type TestCaseCreateInput = Partial<TestCaseFields> & {
  projectId: string;
  title: string;
  testCaseSectionId: string | null;
  steps?: TestCaseStepInput[];
  idempotencyKey?: string;
};

export type TestCaseUpdatePayload = Partial<TestCaseFields> & {
  displayOrder?: number;
  steps?: TestCaseStepInput[];
  expectedUpdatedAt: UpdatedAt;
};

export type SectionCreateInput = {
  projectId: string;
  title: string;
  parentSectionId?: string | null;
  idempotencyKey?: string;
};

/** The new neighbours are null at either end. */
type MoveRequest = {
  projectId: string;
  movedId: string;
  beforeId: string | null;
  afterId: string | null;
  expectedVersion: HierarchyVersion;
};

/** `targetSectionId` comes only with a move into another section; null: out of any. */
export type TestCaseMoveRequest = MoveRequest & { targetSectionId?: string | null };

/** The neighbours are siblings. */
export type SectionMoveRequest = MoveRequest;
