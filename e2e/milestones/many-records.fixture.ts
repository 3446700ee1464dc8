/*
 * Builds a milestone, a test plan and a runner in the large project, in this order because each
 * needs the id of the one before. The test cases are then added to the runner one by one.
 */
import { addRecord } from '../../dev/service/resources/milestones/test-records.ts';
import type { Service } from '../../dev/service/service.ts';

/** Adds a runner with the first test cases of the large project, each still to be tested. */
export function addLargeRunner({ control: { records } }: Service, count: number): void {
  const project = records.projects.find('prj_large');
  if (!project) throw new Error('The sample has no large project');
  const text = { projectId: project.id, title: 'Release', description: '' };
  const milestone = records.milestones.add({
    ...text,
    status: 'TESTING',
    startDate: null,
    endDate: null,
    flowChartSnapshotId: null,
  });
  const place = { projectId: project.id, milestoneId: milestone.id };
  // Later entries win: the title “Release” from `text` becomes “Regression”, while the empty
  // description stays.
  const plan = records.testPlans.add({
    ...text,
    ...place,
    title: 'Regression',
    platform: 'IOS',
    testCaseIds: [],
  });
  const runner = records.testRunners.add({
    ...place,
    testPlanId: plan.id,
    name: 'Everything',
    description: '',
    managerId: null,
  });
  // `count` limits the case number, not the quantity: of the numbers 1, 2 and 5, a count of 4
  // takes two.
  const testCases = records.testCases.where({ projectId: project.id }).all();
  for (const testCase of testCases.filter(({ caseNumber }) => caseNumber <= count))
    addRecord(records, project, { testRunnerId: runner.id, testCaseId: testCase.id });
}
