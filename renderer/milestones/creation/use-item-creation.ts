import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import { useDesktopWorkspaceMutations } from '../../core/data/workspace-mutations.ts';
import type { CreationMode, ItemValues } from './item-values.ts';

/** Sends what the form holds; whoever calls shows a failure. */
export function useItemCreation(mode: CreationMode, projectId: string) {
  const creation = useRepeatableCreate();
  const { createPlan, createRunner } = useDesktopWorkspaceMutations(projectId);
  return async (values: ItemValues): Promise<void> => {
    const { title, description, milestoneId, planId, platform, caseIds } = values;
    if (mode === 'plan') {
      const plan = { projectId, milestoneId, title, description, platform, testCaseIds: caseIds };
      await creation.send(plan, createPlan.mutateAsync);
    } else {
      const runner = { projectId, testPlanId: planId, name: title, description };
      await creation.send(runner, createRunner.mutateAsync);
    }
  };
}
