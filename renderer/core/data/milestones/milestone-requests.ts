/*
 * Turns the `get` and `post` it is given into the requests for milestones, plans, runners and test
 * records. Each function only fills in the path, the parameters and the type of the reply, and
 * sends nothing until it is called. The reads also pass the shape that belongs to their reply; the
 * type alone says nothing at run time, so the two have to be changed together.
 */
import type { Paged } from '../paged.ts';
import { shapes } from '../reply-shapes.ts';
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
    // An empty project id becomes undefined instead of an empty text. `extra` is spread last, so a
    // `page` in it would win over the argument.
    fetchMilestones: (projectId: string, page = 1, size = 20, extra: object = {}) =>
      get<Paged<Milestone>>(
        '/milestones',
        { projectId: projectId || undefined, page, size, ...extra },
        { shape: shapes.titledPage },
      ),
    fetchTestPlans: (milestoneId: string, projectId: string, page = 1, size = 20) =>
      get<Paged<TestPlan>>(
        '/test-plans',
        { milestoneId, projectId, page, size },
        { shape: shapes.titledPage },
      ),
    fetchTestPlanById: (id: string, projectId: string) =>
      get<TestPlan>(`/test-plans/${id}`, { projectId }, { shape: shapes.titled }),
    createTestPlan: (body: TestPlanCreateInput) => post<TestPlan>('/test-plans', body),
    // The filter is passed on whole, so a new field of `TestRunnerFilter` becomes a parameter
    // without a change here.
    fetchTestRunners: (params: TestRunnerFilter) =>
      get<Paged<TestRunner>>('/test-runners', params, { shape: shapes.runnerPage }),
    fetchTestRunnerById: (id: string, projectId: string) =>
      get<TestRunner>(`/test-runners/${id}`, { projectId }, { shape: shapes.runner }),
    createTestRunner: (body: TestRunnerCreateInput) => post<TestRunner>('/test-runners', body),
    fetchMilestoneTestcaseRecords: (params: TestRecordFilter) =>
      get<TestRecordPage>('/milestone-testcase-records', params, { shape: shapes.recordPage }),
    createMilestoneTestcaseRecord: (body: TestRecordInput) =>
      post<MilestoneTestcaseRecord>('/milestone-testcase-records', body),
    // Gives a plain array without pages, unlike the records above.
    fetchMilestoneTestcaseStepResults: (recordId: string, projectId: string) =>
      get<MilestoneTestcaseStepResult[]>(
        '/milestone-testcase-step-results',
        { recordId, projectId },
        { shape: shapes.stepResults },
      ),
  };
}
