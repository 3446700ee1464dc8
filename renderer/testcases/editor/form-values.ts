import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import { stepDesignIdsOf } from '../../core/data/test-cases/test-case-patch.ts';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';

export const emptyStep = (): TestCaseFormValues['steps'][number] => ({
  title: '',
  descriptionHTML: '',
  expectedResultHTML: '',
  designIds: [],
});

/** What the form begins with: the stored test case, or what most new ones are. */
export function initialFormValues(
  projectId: string,
  testCase: TestCaseDetail | undefined,
  initialSectionId: string | null,
): TestCaseFormValues {
  return {
    projectId,
    testCaseSectionId: testCase ? testCase.testCaseSectionId : initialSectionId,
    title: testCase?.title ?? '',
    type: testCase?.type || 'FUNCTIONAL',
    priority: testCase?.priority || 'MEDIUM',
    status: testCase?.status || 'DRAFT',
    version: testCase?.version ?? '',
    platform: testCase?.platform.length ? testCase.platform : ['WEB'],
    labels: testCase?.labels ?? [],
    references: testCase?.references ?? '',
    preconditions: testCase?.preconditions ?? '',
    description: testCase?.description ?? '',
    steps: testCase
      ? testCase.steps.map((step) => ({
          id: step.id,
          title: step.title ?? '',
          descriptionHTML: step.descriptionHTML ?? '',
          expectedResultHTML: step.expectedResultHTML ?? '',
          designIds: stepDesignIdsOf({ steps: [step] }),
        }))
      : [emptyStep()],
  };
}
