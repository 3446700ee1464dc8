import type {
  MilestoneTestcaseStepResult,
  StepResultStatus,
} from '../../core/data/milestones/milestone-records.ts';
import type { DesignRef, TestCaseStep } from '../../core/data/test-cases/test-case-records.ts';
import type { StatusVersion } from '../../core/data/version-tokens.ts';

/** A step with its result, or one of the test case that has none yet. */
export type ShownStep = Pick<
  MilestoneTestcaseStepResult,
  'testCaseStepId' | 'title' | 'descriptionHTML' | 'expectedResultHTML' | 'statusVersion'
> & {
  /** Of the result. */
  id?: string;
  status?: StepResultStatus;
  /** As it was when the result was made. */
  designSnapshot?: { title: string; imageUrl: string | null };
  /** As it is now. */
  design?: DesignRef | null;
};

/** Once there are results they say what was tested, whatever the test case has become since. */
export function shownSteps(
  results: readonly MilestoneTestcaseStepResult[],
  steps: readonly TestCaseStep[],
): ShownStep[] {
  if (results.length > 0)
    return results.map(({ designTitleSnapshot: title, designImageUrlSnapshot: imageUrl, ...result }) => ({
      ...result,
      designSnapshot: title ? { title, imageUrl } : undefined,
    }));
  return steps.map(({ id, ...step }) => ({
    ...step,
    id: undefined,
    testCaseStepId: id,
    statusVersion: 0 as StatusVersion,
  }));
}
