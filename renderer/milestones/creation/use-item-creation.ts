import { useCreateTestPlan } from '../../core/data/milestones/test-plans.ts';
import { useCreateTestRunner } from '../../core/data/milestones/test-runners.ts';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import type { CreationMode, ItemValues } from './item-values.ts';

/** Stores the plan or runner that was entered; the form shows a failure. */
export function useItemCreation(
  mode: CreationMode,
  projectId: string,
  showFailure: (error: unknown) => void,
) {
  const creation = useRepeatableCreate();
  const { mutateAsync: createPlan } = useCreateTestPlan(showFailure);
  const { mutateAsync: createRunner } = useCreateTestRunner(showFailure);
  return async (values: ItemValues): Promise<void> => {
    const { title, description, milestoneId, planId, platform, caseIds } = values;
    if (mode === 'plan') {
      const plan = { projectId, milestoneId, title, description, platform, testCaseIds: caseIds };
      await creation.send(plan, createPlan);
    } else {
      const runner = { projectId, testPlanId: planId, name: title, description };
      await creation.send(runner, createRunner);
    }
  };
}
