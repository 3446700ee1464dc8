import { milestonePath } from './milestone-paths.ts';

export const testPlanPath = (projectId: string, milestoneId: string, testPlanId: string) =>
  `${milestonePath(projectId, milestoneId)}/test-plans/${testPlanId}`;

export const runnerPath = (projectId: string, milestoneId: string, runnerId: string) =>
  `${milestonePath(projectId, milestoneId)}/runners/${runnerId}`;

export const runnerTestCasePath = (
  projectId: string,
  milestoneId: string,
  runnerId: string,
  testCaseId: string,
) => `${runnerPath(projectId, milestoneId, runnerId)}/testcases/${testCaseId}`;
