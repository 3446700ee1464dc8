/*
 * Joins the state of useRecordDialog with saving, so that a caller gets both in one object. save
 * picks the path: with an origin that plan is updated, without one a new plan goes out through
 * dialog.creation. Either path closes the dialog only on success, and an update that fails is
 * noted as a refusal.
 */
import type { TestPlan } from '../../core/data/milestones/milestone-records.ts';
import { useCreateTestPlan, useUpdateTestPlan } from '../../core/data/milestones/test-plans.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { useRecordDialog } from '../use-record-dialog.ts';
import type { TestPlanFormValues } from './test-plan-form.tsx';

type Options = {
  projectId: string;
  milestoneId: string;
  plans: readonly TestPlan[];
  isRefused: boolean;
  onCreated: () => void;
};

/** The dialog in which a milestone's plans are made and changed. */
export function usePlanDialog({ projectId, milestoneId, plans, isRefused, onCreated }: Options) {
  const dialog = useRecordDialog(plans);
  const create = useCreateTestPlan();
  const update = useUpdateTestPlan(projectId);

  async function change({ id, updatedAt }: TestPlan, values: TestPlanFormValues): Promise<void> {
    // The updatedAt is that of dialog.origin, so the request says which version of the plan it
    // expects to change.
    const data = { ...values, expectedUpdatedAt: updatedAt };
    if (await awaitSuccess(update.mutateAsync({ id, data }))) dialog.close();
    else dialog.noteRefusal();
  }

  async function add(values: TestPlanFormValues): Promise<void> {
    const plan = { projectId, milestoneId, ...values, title: values.title.trim() };
    if (!(await awaitSuccess(dialog.creation.send(plan, create.mutateAsync)))) return;
    onCreated();
    dialog.close();
  }

  return {
    ...dialog,
    isSaving: create.isPending || update.isPending,
    save: async (values: TestPlanFormValues) => {
      // Nothing is sent and the dialog isn't closed.
      if (isRefused) return;
      await (dialog.origin ? change(dialog.origin, values) : add(values));
    },
  };
}
