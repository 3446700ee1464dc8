import type { HierarchyVersion, UpdatedAt } from '../version-tokens.ts';

export type DesignRef = { id: string; title: string; imageUrl: string | null };

export type SectionRef = { id: string; title: string };

/** What a user writes of a test case, besides its steps. */
type TestCaseFields = {
  testCaseSectionId: string | null;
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
};

/** A test case as snapshots and lists carry it, without its steps. */
export type TestCase = TestCaseFields & {
  id: string;
  projectId: string;
  /** Given by the service; null until it has answered the create. */
  caseNumber: number | null;
  testCaseSection: SectionRef | null;
  creatorId: string | null;
  designs: DesignRef[];
  displayOrder: number;
  createdAt: string;
  updatedAt: UpdatedAt;
};

type TestCaseStepFields = {
  title: string | null;
  descriptionHTML: string | null;
  expectedResultHTML: string | null;
  displayOrder: number;
};

export type TestCaseStep = TestCaseStepFields & {
  id: string;
  designs: DesignRef[];
  design: DesignRef | null;
  designId: string | null;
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
  snapshotVersion: HierarchyVersion;
};

/** A step as it is written; only a stored one has an id. */
export type TestCaseStepInput = TestCaseStepFields & { id?: string; designIds: string[] };

/** All that the editor of a test case stores. */
export type TestCaseContent = TestCaseFields & { steps: TestCaseStepInput[] };

export type TestCaseCreateInput = Partial<TestCaseContent> &
  Pick<TestCase, 'projectId' | 'title' | 'testCaseSectionId'> & { idempotencyKey?: string };

export type TestCaseUpdatePayload = Partial<TestCaseContent> & {
  displayOrder?: number;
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

/** `targetSectionId` comes only with a move into another section; null takes the test case out of all sections. */
export type TestCaseMoveRequest = MoveRequest & { targetSectionId?: string | null };

/** The neighbours are siblings. */
export type SectionMoveRequest = MoveRequest;
