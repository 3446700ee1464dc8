import type { Paged } from '../paged.ts';
import { shapes } from '../reply-shapes.ts';
import type { ServiceCalls } from '../service-calls.ts';
import { wholeProjectRequest } from '../whole-project.ts';
import type {
  SectionCreateInput,
  TestCase,
  TestCaseCreateInput,
  TestCaseDetail,
  TestCaseHierarchySnapshot,
  TestCaseSection,
  TestCaseUpdatePayload,
} from './test-case-records.ts';

export type TestCaseListParams = {
  projectId: string;
  page: number;
  size: number;
  search?: string;
  /** Leaves out what this runner has already. */
  excludeTestRunnerId?: string;
};

export type SectionListParams = { projectId: string; page?: number; size?: number; search?: string };

const detail = { shape: shapes.testCaseDetail };

/** Test cases and their sections. */
export function testCaseRequests({ get, post, patch }: ServiceCalls) {
  return {
    fetchTestCases: (
      projectId: string,
      page = 1,
      size = 20,
      search = '',
      sectionId?: string | null,
      excludeTestRunnerId?: string | null,
    ) =>
      get<Paged<TestCase>>(
        '/testcases',
        {
          projectId,
          page,
          size,
          search: search || undefined,
          sectionId: sectionId || undefined,
          excludeTestRunnerId: excludeTestRunnerId || undefined,
        },
        { shape: shapes.testCasePage },
      ),
    fetchTestCase: (id: string, projectId: string) =>
      get<TestCaseDetail>(`/testcases/${id}`, { projectId }, detail),
    createTestCase: (body: TestCaseCreateInput) => post<TestCaseDetail>('/testcases', body, detail),
    updateTestCase: (id: string, body: TestCaseUpdatePayload & { projectId: string }) =>
      patch<TestCaseDetail>(`/testcases/${id}`, body, undefined, detail),
    fetchTestCaseEditorSnapshot: (projectId: string, signal?: AbortSignal) =>
      get<TestCaseHierarchySnapshot>(
        '/testcases/editor-snapshot',
        { projectId },
        { ...wholeProjectRequest, signal, shape: shapes.hierarchy },
      ),
    fetchTestCaseSections: ({ projectId, page = 1, size = 20, search }: SectionListParams) =>
      get<Paged<TestCaseSection>>(
        '/testcasesections',
        {
          projectId,
          page,
          size,
          search: search || undefined,
        },
        { shape: shapes.titledPage },
      ),
    createTestCaseSection: (body: SectionCreateInput) =>
      post<TestCaseSection>('/testcasesections', body, { shape: shapes.titled }),
  };
}
