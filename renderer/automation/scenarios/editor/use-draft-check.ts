import { useMemo } from 'react';
import type { TestCaseStep } from '../../../core/data/test-cases/test-case-records.ts';
import type { ScenarioWork } from './scenario-work.ts';
import { findDraftFaults, findLostSteps } from './steps/draft-faults.ts';
import type { SetWork } from './use-scenario-work.ts';

type Options = {
  work: ScenarioWork;
  setWork: SetWork;
  /** Missing while the test case is not read. */
  tcSteps: TestCaseStep[] | undefined;
  focusField: (field: string) => void;
};

/**
 * Finds the draft's faults: at the first attempt to save, and from then on with every change. What the test case has
 * lost shows at once, as the user can't know of it.
 */
export function useDraftCheck({ work: { draft, isChecked }, setWork, tcSteps, focusField }: Options) {
  const tcStepIds = useMemo(() => tcSteps && new Set(tcSteps.map(({ id }) => id)), [tcSteps]);
  const faults = useMemo(
    () => (isChecked ? findDraftFaults : findLostSteps)(draft, tcStepIds),
    [isChecked, draft, tcStepIds],
  );

  /** Answers whether the draft can be saved; otherwise it leads to the first fault. */
  function check(): boolean {
    const [first] = findDraftFaults(draft, tcStepIds);
    if (first) {
      setWork((last) => ({ ...last, isChecked: true, selectedId: first.stepId ?? last.selectedId }));
      focusField(first.field);
    }
    return !first;
  }

  return { faults, check };
}
