import { scenarioActions } from '../../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import type { DraftStep } from '../../../../core/data/scenarios/scenario-draft.ts';

/** The steps that an element of the screen can be picked for. */
export const listTargetSteps = (steps: DraftStep[]) =>
  steps.flatMap(({ id, tcStepId, action }, index) =>
    tcStepId && scenarioActions[action].needsElement
      ? [{ value: id, label: `${index + 1} · ${action}` }]
      : [],
  );
