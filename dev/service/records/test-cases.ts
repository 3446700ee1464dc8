import type { Row, TableRules } from '../core/table.ts';
import { onEveryWrite } from '../core/versions.ts';

export type Section = Row & {
  projectId: string;
  title: string;
  /** Carries the colour too: `#RRGGBB`, or the JSON text of `{color, description}`. */
  description: string | null;
  parentSectionId: string | null;
  displayOrder: number;
};

export type TestCase = Row & {
  projectId: string;
  caseNumber: number;
  testCaseSectionId: string | null;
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
  displayOrder: number;
};

export type TestCaseStep = Row & {
  testCaseId: string;
  title: string | null;
  descriptionHTML: string | null;
  expectedResultHTML: string | null;
  displayOrder: number;
};

/** A design shown by a test case as a whole or, with `stepId`, by one of its steps. */
export type TestCaseDesign = Row & {
  projectId: string;
  testCaseId: string;
  stepId: string | null;
  designId: string;
};

const moves = onEveryWrite('mapping', 'hierarchy');

export const testCaseSections: TableRules<Section> = {
  prefix: 'sec',
  belongsTo: { projectId: 'projects', parentSectionId: 'testCaseSections' },
  order: 'displayOrder',
  moves,
  stale: 'api.error.testCaseSection.versionConflict',
  missing: 'api.error.testCaseSection.notFound',
};
export const testCases: TableRules<TestCase> = {
  prefix: 'tcs',
  belongsTo: { projectId: 'projects', testCaseSectionId: 'testCaseSections' },
  order: 'displayOrder',
  moves,
  stale: 'api.error.testCase.versionConflict',
  missing: 'api.error.testCase.notFound',
};
/** Steps move nothing themselves: a test case that gets other steps is changed too. */
export const testCaseSteps: TableRules<TestCaseStep> = {
  prefix: 'stp',
  belongsTo: { testCaseId: 'testCases' },
  order: 'displayOrder',
};
export const testCaseDesigns: TableRules<TestCaseDesign> = {
  prefix: 'tcd',
  belongsTo: {
    projectId: 'projects',
    testCaseId: 'testCases',
    stepId: 'testCaseSteps',
    designId: 'designs',
  },
  moves: { create: ['mapping'], remove: ['mapping'] },
};
