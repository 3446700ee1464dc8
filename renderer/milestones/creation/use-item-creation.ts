/*
 * Turns entered form values into a stored plan or runner and pairs the stored record with those
 * values. Creating goes by the mode, while a later update goes by the record itself. Both return a
 * MadeItem, which serves as the seen state of the next update.
 */
import type { TestPlan, TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { useCreateTestPlan, useUpdateTestPlan } from '../../core/data/milestones/test-plans.ts';
import { useCreateTestRunner, useUpdateTestRunner } from '../../core/data/milestones/test-runners.ts';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import type { SeenChange } from '../../core/data/writes/change-seen-record.ts';
import type { CreationMode, ItemValues } from './item-values.ts';

/** The stored plan or runner with what was entered for it. */
export type MadeItem = ItemValues & { record: TestPlan | TestRunner };

/** Stores the plan or runner that was entered; the form shows a failure. */
export function useItemCreation(
  mode: CreationMode,
  projectId: string,
  showFailure: (error: unknown) => void,
) {
  // Both kinds of create go through this one sender; updates bypass it.
  const creation = useRepeatableCreate();
  const { mutateAsync: createPlan } = useCreateTestPlan(showFailure);
  const { mutateAsync: createRunner } = useCreateTestRunner(showFailure);
  const { mutateAsync: updatePlan } = useUpdateTestPlan();
  const { mutateAsync: updateRunner } = useUpdateTestRunner();
  return {
    async create(values: ItemValues): Promise<MadeItem> {
      const { title, description, milestoneId, planId, platform, caseIds } = values;
      const plan = { projectId, milestoneId, title, description, platform, testCaseIds: caseIds };
      // A runner carries its title as name and is sent with its plan's id only; milestone,
      // platform and cases stay out.
      const runner = { projectId, testPlanId: planId, name: title, description };
      const record =
        mode === 'plan' ? await creation.send(plan, createPlan) : await creation.send(runner, createRunner);
      return { ...values, record };
    },
    /** Of what has been made, only the texts can still be changed here. */
    async update({ seen, change }: SeenChange<MadeItem, ItemValues>): Promise<MadeItem> {
      const { record } = seen;
      // A text missing from the change falls back to the seen one, so both texts are sent even if
      // one changed.
      const { title = seen.title, description = seen.description } = change;
      // The presence of a platform field marks a plan.
      const stored =
        'platform' in record
          ? await updatePlan({ seen: record, change: { title, description } })
          : await updateRunner({ seen: record, change: { name: title, description } });
      return { ...seen, title, description, record: stored };
    },
  };
}
