import type { Records } from '../../dev/service/records/records.ts';
import { addRecord } from '../../dev/service/resources/milestones/test-records.ts';

export const failing = 'A night from Seoul begins with the train to Busan';
export const passing = 'A bed for tonight is held after three choices';

/** A runner "Every evening" for phones, with a record of each of these test cases. */
export function addPhoneRunner(db: Records, titles: string[]) {
  const project = db.projects.find('prj_dalmuri');
  const plan = db.testPlans.where({ projectId: project?.id, platform: 'ANDROID' }).first();
  if (!project || !plan) throw new Error('The sample has no plan for phones');
  const runner = db.testRunners.add({
    projectId: project.id,
    milestoneId: plan.milestoneId,
    testPlanId: plan.id,
    name: 'Every evening',
    description: '',
    managerId: null,
  });
  return titles.map((title) => {
    const testCase = db.testCases.where({ projectId: project.id, title }).first();
    return addRecord(db, project, { testRunnerId: runner.id, testCaseId: testCase?.id ?? '' });
  });
}

/** No scenario covers its whole test case any more, so none can be run. */
export function leaveOutLastStep({ scenarioVersions }: Records): void {
  for (const version of scenarioVersions.where({}).all()) {
    const { definition } = version;
    const steps = definition.steps.filter(({ tcStepId }) => tcStepId !== definition.steps.at(-1)?.tcStepId);
    scenarioVersions.change(version, { definition: { ...definition, steps } });
  }
}
