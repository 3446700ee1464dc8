/*
 * Adds saving to the shared record dialog: a runner is created or updated, and the dialog closes
 * only if that worked.
 */
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { useCreateTestRunner, useUpdateTestRunner } from '../../core/data/milestones/test-runners.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { useRecordDialog } from '../use-record-dialog.ts';
import type { RunnerFormValues } from './runner-form-schema.ts';

type Options = {
  projectId: string;
  testPlanId: string;
  runners: readonly TestRunner[];
  onSaved: () => void;
};

/** The dialog in which a plan's runners are made and changed. */
export function useRunnerDialog({ projectId, testPlanId, runners, onSaved }: Options) {
  const dialog = useRecordDialog(runners);
  const { origin } = dialog;
  const create = useCreateTestRunner();
  const update = useUpdateTestRunner(projectId);

  // With an origin it is a change, sent with the update time of the record that the dialog started
  // from. Without one it is a new runner in this plan.
  function send(values: RunnerFormValues): Promise<TestRunner> {
    return origin
      ? update.mutateAsync({ id: origin.id, data: { ...values, expectedUpdatedAt: origin.updatedAt } })
      : dialog.creation.send({ projectId, testPlanId, ...values }, create.mutateAsync);
  }

  return {
    ...dialog,
    isSaving: create.isPending || update.isPending,
    async save(values: RunnerFormValues): Promise<void> {
      // A failed save is noted and ends here, so the dialog stays open with what was typed and
      // onSaved isn't called.
      if (!(await awaitSuccess(send(values)))) {
        dialog.noteRefusal();
        return;
      }
      dialog.close();
      onSaved();
    },
  };
}
