import type { Paged } from '../paged.ts';
import type { ServiceCalls } from '../service-calls.ts';
import type {
  SectionCreateInput,
  TestCase,
  TestCaseCreateInput,
  TestCaseDetail,
  TestCaseHierarchySnapshot,
  TestCaseSection,
  TestCaseUpdatePayload,
} from './test-case-records.ts';

export type SectionListParams = { projectId: string; page?: number; size?: number; search?: string };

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
      get<Paged<TestCase>>('/testcases', {
        projectId,
        page,
        size,
        search: search || undefined,
        sectionId: sectionId || undefined,
        excludeTestRunnerId: excludeTestRunnerId || undefined,
      }),
    fetchTestCase: (id: string, projectId: string) => get<TestCaseDetail>(`/testcases/${id}`, { projectId }),
    createTestCase: (body: TestCaseCreateInput) => post<TestCaseDetail>('/testcases', body),
    updateTestCase: (id: string, body: TestCaseUpdatePayload & { projectId: string }) =>
      patch<TestCaseDetail>(`/testcases/${id}`, body),
    fetchTestCaseEditorSnapshot: (projectId: string, signal?: AbortSignal) =>
      get<TestCaseHierarchySnapshot>(
        '/testcases/editor-snapshot',
        { projectId },
        { signal, skipRetry: true },
      ),
    fetchTestCaseSections: ({ projectId, page = 1, size = 20, search }: SectionListParams) =>
      get<Paged<TestCaseSection>>('/testcasesections', {
        projectId,
        page,
        size,
        search: search || undefined,
      }),
    createTestCaseSection: (body: SectionCreateInput) => post<TestCaseSection>('/testcasesections', body),
  };
}
