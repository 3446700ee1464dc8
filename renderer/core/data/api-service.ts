import type { AxiosInstance } from 'axios';
import { apiClient } from '../transport/api-client.ts';
import { desktopApiClient } from '../transport/desktop-api-client.ts';
import type {
  Milestone,
  MilestoneTestcaseRecord,
  MilestoneTestcaseStepResult,
  TestPlan,
  TestPlanCreateInput,
  TestRecordFilter,
  TestRecordInput,
  TestRecordPage,
  TestRunner,
  TestRunnerCreateInput,
  TestRunnerFilter,
} from './milestone-records.ts';
import type { Paged } from './paged.ts';
import type {
  InvitedRole,
  Project,
  ProjectCreateInput,
  ProjectInvitation,
  ProjectMember,
  ProjectUpdateInput,
} from './project-records.ts';
import { serviceCalls } from './service-calls.ts';
import type {
  SectionCreateInput,
  TestCase,
  TestCaseCreateInput,
  TestCaseDetail,
  TestCaseHierarchySnapshot,
  TestCaseSection,
  TestCaseUpdatePayload,
} from './test-case-records.ts';

/** The requests that screens of both clients share; each gives the reply's whole body. */
export function createApiService(client: AxiosInstance) {
  const { get, post, patch, delete: remove } = serviceCalls(client);
  return {
    fetchProjects: (params: { page?: number; size?: number; search?: string } = {}) =>
      get<Paged<Project>>('/projects', params),
    fetchProject: (id: string) => get<Project>(`/projects/${id}`),
    createProject: (body: ProjectCreateInput) => post<Project>('/projects', body),
    updateProject: (id: string, body: ProjectUpdateInput) => patch<Project>(`/projects/${id}`, body),
    deleteProject: (id: string, body: { confirmationTitle: string }) =>
      remove(`/projects/${id}`, undefined, body),

    fetchProjectMembers: (projectId: string) => get<ProjectMember[] | null>(`/projects/${projectId}/members`),
    fetchProjectInvitations: (projectId: string) =>
      get<ProjectInvitation[]>(`/projects/${projectId}/invitations`),
    createProjectInvitation: (projectId: string, body: { email: string; role: InvitedRole }) =>
      post<{ emailDelivered: boolean }>(`/projects/${projectId}/invitations`, body),
    resendProjectInvitation: (projectId: string, invitationId: string) =>
      post(`/projects/${projectId}/invitations/${invitationId}/resend`),
    revokeProjectInvitation: (projectId: string, invitationId: string) =>
      remove(`/projects/${projectId}/invitations/${invitationId}`),
    fetchInvitationPreview: (token: string) => get(`/invitations/${token}`),
    acceptInvitation: (token: string) => post(`/invitations/${token}/accept`),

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

    fetchMilestones: (projectId: string, page = 1, size = 20, extra: object = {}) =>
      get<Paged<Milestone>>('/milestones', { projectId: projectId || undefined, page, size, ...extra }),
    fetchTestPlans: (milestoneId: string, projectId: string, page = 1, size = 20) =>
      get<Paged<TestPlan>>('/test-plans', { milestoneId, projectId, page, size }),
    fetchTestPlanById: (id: string, projectId: string) => get<TestPlan>(`/test-plans/${id}`, { projectId }),
    createTestPlan: (body: TestPlanCreateInput) => post<TestPlan>('/test-plans', body),
    fetchTestRunners: (params: TestRunnerFilter) => get<Paged<TestRunner>>('/test-runners', params),
    fetchTestRunnerById: (id: string, projectId: string) =>
      get<TestRunner>(`/test-runners/${id}`, { projectId }),
    createTestRunner: (body: TestRunnerCreateInput) => post<TestRunner>('/test-runners', body),
    fetchMilestoneTestcaseRecords: (params: TestRecordFilter) =>
      get<TestRecordPage>('/milestone-testcase-records', params),
    createMilestoneTestcaseRecord: (body: TestRecordInput) =>
      post<MilestoneTestcaseRecord>('/milestone-testcase-records', body),
    fetchMilestoneTestcaseStepResults: (recordId: string, projectId: string) =>
      get<MilestoneTestcaseStepResult[]>('/milestone-testcase-step-results', { recordId, projectId }),
  };
}

export type SectionListParams = { projectId: string; page?: number; size?: number; search?: string };

/** Over the client of the web-service screens. */
export const apiService = createApiService(apiClient);

/** Over the desktop's own client. */
export const desktopApiService = createApiService(desktopApiClient);
