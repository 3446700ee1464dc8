import { useMemo, useState } from 'react';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import { useCreateTestCase } from '../../core/data/test-cases/add-test-case.ts';
import { contentOfStored, useUpdateTestCase } from '../../core/data/test-cases/change-test-case.ts';
import { mergeSteps, withNewIds } from '../../core/data/test-cases/merge-steps.ts';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import type { TestCaseContent, TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { useTestCase } from '../../core/data/test-cases/test-cases.ts';
import { mergeEntries } from '../../core/data/writes/rebase-change.ts';
import { isSameValue } from '../../core/data/writes/same-value.ts';
import { ChangedMeanwhile } from '../../core/errors/changed-meanwhile.ts';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { contentOf } from './editor-payload.ts';
import { initialFormValues, stepsOfForm } from './form-values.ts';
import { useFormCheck } from './use-form-check.ts';

type Options = {
  projectId: string;
  /** As just read from the service; absent for a new test case. */
  testCase?: TestCaseDetail;
  initialSectionId: string | null;
};

const merges = { labels: mergeEntries, platform: mergeEntries, steps: mergeSteps };

/** The editor's form over a test case that others change as well, or over a new one. */
export function useTestCaseEditor({ projectId, testCase, initialSectionId }: Options) {
  // What is typed while a new test case is being stored belongs to it, and is a change of it from then on.
  const [opened, setOpened] = useState(testCase);
  const valuesOf = (record: TestCaseDetail | undefined) =>
    initialFormValues(projectId, record, initialSectionId);
  const { data: read } = useTestCase(opened?.id ?? '', projectId);
  const newest = opened && read && read.updatedAt > opened.updatedAt ? read : opened;
  // Steps can't follow others while somebody writes in them: they come together when they are saved.
  const [seenSteps, setSeenSteps] = useState(() => valuesOf(opened).steps);
  // biome-ignore lint/correctness/useExhaustiveDependencies(valuesOf): it is made of what stays the same.
  const stored = useMemo(() => ({ ...valuesOf(newest), steps: seenSteps }), [newest, seenSteps]);
  const { form, record } = useKeptForm({
    name: `test-case ${projectId} ${testCase?.id ?? 'new'}`,
    resolver: useFormCheck(),
    stored,
    merges,
  });

  const creation = useRepeatableCreate();
  const create = useCreateTestCase();
  const update = useUpdateTestCase(projectId);
  const failure = opened ? update.error : create.error;

  async function store(values: TestCaseFormValues, seenValues: TestCaseFormValues): Promise<TestCaseDetail> {
    const content = contentOf(values);
    if (!opened) return creation.send({ projectId, ...content }, (input) => create.mutateAsync(input));
    const seen = { ...contentOfStored(newest ?? opened), steps: contentOf(seenValues).steps };
    const change = changedFields(content, seen);
    if (Object.keys(change).length === 0) return newest ?? opened;
    // The version is the one that the steps were read with.
    return update.mutateAsync({ seen: { ...opened, ...seen, updatedAt: opened.updatedAt }, change });
  }

  /** Steps that are stored by now must not be added once more. */
  function nameNewSteps(saved: TestCaseFormValues['steps']): void {
    for (const [index, { id }] of form.getValues('steps').entries()) {
      const savedId = saved[index]?.id;
      if (!id && savedId) form.setValue(`steps.${index}.id`, savedId);
    }
  }

  return {
    form,
    record,
    /** Absent while it is new. */
    opened,
    /** Why it wasn't saved, unless the user has to choose between two changes. */
    failure: failure instanceof ChangedMeanwhile ? null : failure,
    /** Answers the id of the test case once all that was typed is stored. */
    async save(values: TestCaseFormValues): Promise<string | undefined> {
      let saved: { id: string; steps: TestCaseFormValues['steps'] } | undefined;
      const isStored = await record.save(values, async (_change, seenValues) => {
        try {
          const reply = await store(values, seenValues);
          const replied = valuesOf(reply);
          const { labels, platform } = values;
          const steps = withNewIds({ seen: seenValues.steps, mine: values.steps, theirs: replied.steps });
          saved = { id: reply.id, steps };
          // If the user types on, that is based on what was sent. What others have added to the steps meanwhile comes
          // together with it at the next save, for which the version has to be an old one.
          const hasTheirs = opened && !isSameValue(steps, replied.steps);
          setOpened(hasTheirs ? { ...reply, updatedAt: opened.updatedAt } : reply);
          setSeenSteps(steps);
          return { ...replied, labels, platform, steps };
        } catch (error) {
          const steps = error instanceof ChangedMeanwhile && error.theirs.steps;
          if (steps) setSeenSteps(stepsOfForm(steps as TestCaseContent['steps']));
          throw error;
        }
      });
      if (isStored) return saved?.id;
      if (saved) nameNewSteps(saved.steps);
      return undefined;
    },
  };
}

function changedFields(content: TestCaseContent, seen: TestCaseContent): Partial<TestCaseContent> {
  const fields = Object.entries(content);
  return Object.fromEntries(
    fields.filter(([field, value]) => !isSameValue(value, seen[field as keyof TestCaseContent])),
  );
}
