import type { RepeatableCreate } from '../../core/data/repeatable-create.ts';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { contentOf, type TestCaseEditorPayload } from './editor-payload.ts';

type Save = {
  /** As it was loaded into the form; absent for a new one. */
  testCase?: TestCaseDetail;
  creation: RepeatableCreate;
  onSave: (payload: TestCaseEditorPayload) => Promise<unknown>;
};

/** Saves valid values as a new test case, or as a change of the one that was loaded. */
export async function submitTestCaseEditor(
  values: TestCaseFormValues,
  { testCase, creation, onSave }: Save,
): Promise<void> {
  const content = contentOf(values);
  if (testCase) {
    await onSave({ ...content, expectedUpdatedAt: testCase.updatedAt });
  } else {
    const steps = content.steps.map(({ id: _id, ...step }) => step);
    await creation.send({ ...content, steps }, onSave);
  }
}
