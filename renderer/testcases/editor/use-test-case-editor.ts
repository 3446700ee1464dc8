import { useMemo, useState } from 'react';
import { useForm } from 'react-hook-form';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import { useCreateTestCase } from '../../core/data/test-cases/add-test-case.ts';
import { contentOfStored, useUpdateTestCase } from '../../core/data/test-cases/change-test-case.ts';
import { mergeSteps } from '../../core/data/test-cases/merge-steps.ts';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import type { TestCaseContent, TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { useTestCase } from '../../core/data/test-cases/test-cases.ts';
import { mergeEntries } from '../../core/data/writes/rebase-change.ts';
import { isSameValue } from '../../core/data/writes/same-value.ts';
import { ChangedMeanwhile } from '../../core/errors/changed-meanwhile.ts';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useRecordForm } from '../../core/forms/use-record-form.ts';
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
  const form = useForm<TestCaseFormValues, unknown, TestCaseFormValues>({
    defaultValues: initialFormValues(projectId, testCase, initialSectionId),
    resolver: useFormCheck(),
  });
  useKeptForm(`test-case ${projectId} ${testCase?.id ?? 'new'}`, form);
  const { data: read } = useTestCase(testCase?.id ?? '', projectId);
  const newest = testCase && read && read.updatedAt > testCase.updatedAt ? read : testCase;
  // Steps can't follow others while somebody writes in them. They come together when they are saved; until then these
  // are the ones that the user has seen.
  const [theirSteps, setTheirSteps] = useState<TestCaseFormValues['steps']>();
  const stored = useMemo(() => {
    const values = initialFormValues(projectId, newest, initialSectionId);
    const { steps } = initialFormValues(projectId, testCase, initialSectionId);
    return { ...values, steps: theirSteps ?? steps };
  }, [projectId, newest, testCase, initialSectionId, theirSteps]);
  const record = useRecordForm(form, stored, merges);

  const creation = useRepeatableCreate();
  const create = useCreateTestCase();
  const update = useUpdateTestCase(projectId);
  const failure = testCase ? update.error : create.error;

  async function saveChange(
    opened: TestCaseDetail,
    values: TestCaseFormValues,
    seenValues: TestCaseFormValues,
  ) {
    const seen = { ...contentOfStored(newest ?? opened), steps: contentOf(seenValues).steps };
    const change = changedFields(contentOf(values), seen);
    if (Object.keys(change).length === 0) return seenValues;
    try {
      // The version is the one that the steps were read with.
      const reply = await update.mutateAsync({
        seen: { ...opened, ...seen, updatedAt: opened.updatedAt },
        change,
      });
      return initialFormValues(projectId, reply, null);
    } catch (error) {
      const steps = error instanceof ChangedMeanwhile && error.theirs.steps;
      if (steps) setTheirSteps(stepsOfForm(steps as TestCaseContent['steps']));
      throw error;
    }
  }

  return {
    form,
    record,
    isSaving: record.isSaving || create.isPending,
    /** Why it wasn't saved, unless the user has to choose between two changes. */
    failure: failure instanceof ChangedMeanwhile ? null : failure,
    /** Answers the id of the test case once all of it is stored. */
    async save(values: TestCaseFormValues): Promise<string | undefined> {
      if (testCase) {
        const isStored = await record.save(values, (_change, seen) => saveChange(testCase, values, seen));
        return isStored ? testCase.id : undefined;
      }
      const content = { projectId, ...contentOf(values) };
      const created = await creation
        .send(content, (input) => create.mutateAsync(input))
        .catch(() => undefined);
      return created?.id;
    },
  };
}

/** Also what the form proposes for fields that were empty. */
function changedFields(content: TestCaseContent, seen: TestCaseContent): Partial<TestCaseContent> {
  const fields = Object.entries(content);
  return Object.fromEntries(
    fields.filter(([field, value]) => !isSameValue(value, seen[field as keyof TestCaseContent])),
  );
}
