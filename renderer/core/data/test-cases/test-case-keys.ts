import type { TestCaseListParams } from './test-case-requests.ts';

export const testCaseKeys = {
  /** Hierarchy snapshots, lists and the milestones of test cases, of every project. */
  all: ['testcases'],
  hierarchy: (projectId: string) => ['testcases', 'editor-snapshot', projectId],
  lists: (projectId: string) => ['testcases', { projectId }],
  list: (params: TestCaseListParams) => ['testcases', params],
  milestones: (testCaseId: string, projectId: string, page: number, size: number) => [
    'testcases',
    testCaseId,
    projectId,
    'milestones',
    page,
    size,
  ],
  details: ['testcase'],
  /** One test case under whatever project it was read. */
  anyDetail: (testCaseId: string) => ['testcase', testCaseId],
  detail: (testCaseId: string, projectId: string) => ['testcase', testCaseId, projectId],
  /** The scripts that were written for a test case. */
  code: (projectId: string, testCaseId: string) => ['testcase-code', projectId, testCaseId],
  /** Mutations that show their change before the service has answered. */
  writes: ['testcase-write'],
  updates: (projectId: string) => ['testcase-write', 'update', projectId],
  moves: (projectId: string) => ['testcase-move', projectId],
};

export const testCaseSectionKeys = {
  lists: (projectId: string) => ['testcasesections', projectId],
  list: (projectId: string, params: { page: number; size: number; search: string }) => [
    'testcasesections',
    projectId,
    params,
  ],
  /** One section under whatever project it was read. */
  anyDetail: (sectionId: string) => ['testcasesection', sectionId],
  detail: (sectionId: string, projectId: string) => ['testcasesection', sectionId, projectId],
  updates: (projectId: string) => ['testcasesection-update', projectId],
  moves: (projectId: string) => ['testcasesection-move', projectId],
};
