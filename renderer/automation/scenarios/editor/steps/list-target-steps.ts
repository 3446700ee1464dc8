import { scenarioActions } from '../../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import type { DraftStep } from '../../../../core/data/scenarios/scenario-draft.ts';
import type { Translate } from '../../../../core/language/use-translation.ts';
import { actionWords } from '../../../words/code-words.ts';

/** The steps that an element of the screen can be picked for. */
export const listTargetSteps = (steps: DraftStep[], t: Translate) =>
  steps.flatMap(({ id, tcStepId, action }, index) =>
    tcStepId && scenarioActions[action].needsElement
      ? [{ value: id, label: `${index + 1} · ${t(actionWords[action])}` }]
      : [],
  );
