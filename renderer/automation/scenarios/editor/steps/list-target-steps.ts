import { type DraftStep, needsElement } from '../../../../core/data/scenarios/scenario-draft.ts';

/** The steps that an element of the screen can be picked for. */
export const listTargetSteps = (steps: DraftStep[]) =>
  steps.flatMap(({ id, tcStepId, action }, index) =>
    tcStepId && needsElement(action) ? [{ value: id, label: `${index + 1} · ${action}` }] : [],
  );
