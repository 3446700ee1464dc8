import type { Paged } from '../paged.ts';
import type { ServiceCalls } from '../service-calls.ts';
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

/** Milestones, their plans and runners, and what was tested. */
export function milestoneRequests({ get, post }: ServiceCalls) {
  return {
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
