import { useState } from 'react';
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { useCreateTestRunner, useUpdateTestRunner } from '../../core/data/milestones/test-runners.ts';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { RunnerFormValues } from './runner-form-schema.ts';

type Options = {
  projectId: string;
  testPlanId: string;
  readOnly: boolean;
  /** As they were read last: a change starts from there, also after one that somebody else made was refused. */
  runners: readonly TestRunner[];
  onSaved: () => void;
};

/** The dialog in which a plan's runners are made and changed. */
export function useRunnerDialog({ projectId, testPlanId, readOnly, runners, onSaved }: Options) {
  const { t } = useTranslation();
  const creation = useRepeatableCreate();
  const create = useCreateTestRunner();
  const update = useUpdateTestRunner(projectId);
  const [opened, setOpened] = useState(false);
  // A form that still fades away stays as it is; the next opening shows another one.
  const [opening, setOpening] = useState<{ key: number; runner?: TestRunner }>({ key: 0 });
  const edited = opening.runner;
  const current = edited && (runners.find(({ id }) => id === edited.id) ?? edited);

  function open(runner?: TestRunner): void {
    creation.forget();
    setOpening(({ key }) => ({ key: key + 1, runner }));
    setOpened(true);
  }

  function close(): void {
    creation.forget();
    setOpened(false);
  }

  async function save(values: RunnerFormValues): Promise<void> {
    if (readOnly) return;
    const { name, description, managerId } = values;
    if (current) {
      const expectedUpdatedAt = current.updatedAt;
      await update.mutateAsync({
        id: current.id,
        data: { name, description, managerId, expectedUpdatedAt },
      });
    } else {
      await creation.send({ projectId, testPlanId, name, description, managerId }, create.mutateAsync);
    }
    close();
    onSaved();
  }

  const isLoading = create.isPending || update.isPending;
  return {
    open,
    frame: {
      opened,
      onClose: close,
      isBusy: isLoading,
      title: t(current ? 'testRunners.edit' : 'testRunners.create'),
    },
    formKey: opening.key,
    form: { initialData: current, isLoading, onSave: save },
  };
}
