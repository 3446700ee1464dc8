/*
 * Supplies the starting values of the editor's form, from a stored test case or from defaults, and
 * converts stored steps into form steps. Missing texts become empty strings, which contentOf turns
 * back into null.
 */
import { contentOfStored } from '../../core/data/test-cases/change-test-case.ts';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import type { TestCaseContent, TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';

/**
 * A function, so that each new step has its own designIds array. It has no id, which contentOf
 * carries over by leaving the key out.
 */
export const emptyStep = (): TestCaseFormValues['steps'][number] => ({
  title: '',
  descriptionHTML: '',
  expectedResultHTML: '',
  designIds: [],
});

/** What the form begins with: the stored test case as it is, or what most new ones are. */
export function initialFormValues(
  projectId: string,
  testCase: TestCaseDetail | undefined,
  initialSectionId: string | null,
): TestCaseFormValues {
  // The defaults apply only without a test case. A stored null priority becomes an empty string
  // and not MEDIUM, so opening and saving doesn't fill in what was left open.
  return {
    projectId,
    testCaseSectionId: testCase ? testCase.testCaseSectionId : initialSectionId,
    title: testCase?.title ?? '',
    type: testCase ? (testCase.type ?? '') : 'FUNCTIONAL',
    priority: testCase ? (testCase.priority ?? '') : 'MEDIUM',
    status: testCase ? (testCase.status ?? '') : 'DRAFT',
    version: testCase?.version ?? '',
    platform: testCase ? testCase.platform : ['WEB'],
    labels: testCase?.labels ?? [],
    references: testCase?.references ?? '',
    preconditions: testCase?.preconditions ?? '',
    description: testCase?.description ?? '',
    steps: testCase ? stepsOfForm(contentOfStored(testCase).steps) : [emptyStep()],
  };
}

/**
 * Drops displayOrder, as the position in the array takes its place in the form; contentOf counts
 * anew from 0.
 */
export const stepsOfForm = (steps: TestCaseContent['steps']): TestCaseFormValues['steps'] =>
  steps.map(({ displayOrder: _place, ...step }) => ({
    ...step,
    title: step.title ?? '',
    descriptionHTML: step.descriptionHTML ?? '',
    expectedResultHTML: step.expectedResultHTML ?? '',
  }));
