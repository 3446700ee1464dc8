import {
  type ScenarioAction,
  scenarioActions,
} from '../../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import { PRECONDITION_ACTIONS } from '../../../../../shared/contracts/mobile-runs/step-phases.ts';
import {
  type DraftStep,
  MAX_SCENARIO_STEPS,
  newDraftStep,
} from '../../../../core/data/scenarios/scenario-draft.ts';

/** The steps of a draft, and the one whose details are shown. */
export type Steps = { steps: DraftStep[]; selectedId: string };

export type StepChange = Partial<Omit<DraftStep, 'id'>>;

export const indexOfSelected = ({ steps, selectedId }: Steps) =>
  steps.findIndex(({ id }) => id === selectedId);

/** Puts a new step behind the selected one, or behind them all. */
export const addStep = (from: Steps): Steps => insertAfterSelected(from, newDraftStep());

export function duplicateStep(from: Steps): Steps {
  const step = from.steps[indexOfSelected(from)];
  return step ? insertAfterSelected(from, { ...step, id: crypto.randomUUID() }) : from;
}

function insertAfterSelected(from: Steps, step: DraftStep): Steps {
  const { steps } = from;
  if (steps.length >= MAX_SCENARIO_STEPS) return from;
  const index = indexOfSelected(from);
  return { steps: steps.toSpliced(index === -1 ? steps.length : index + 1, 0, step), selectedId: step.id };
}

/** Selects the next step, so that several can be removed one after the other. */
export function removeStep(from: Steps): Steps {
  const index = indexOfSelected(from);
  if (index === -1) return from;
  const steps = from.steps.toSpliced(index, 1);
  return { steps, selectedId: (steps[index] ?? steps.at(-1))?.id ?? '' };
}

export function moveStep(from: Steps, by: -1 | 1): Steps {
  const index = indexOfSelected(from);
  const step = from.steps[index];
  if (!step || !from.steps[index + by]) return from;
  return { ...from, steps: from.steps.toSpliced(index, 1).toSpliced(index + by, 0, step) };
}

export function changeStep(from: Steps, id: string, change: StepChange): Steps {
  return { ...from, steps: from.steps.map((step) => (step.id === id ? { ...step, ...change } : step)) };
}

/** What has to change in a step's other fields when it gets another action. */
export function chooseAction(step: DraftStep, action: ScenarioAction): StepChange {
  if (action === step.action) return {};
  const { value } = scenarioActions[action];
  return {
    action,
    ...(value !== 'typedText' && { valueRef: '' }),
    ...(!PRECONDITION_ACTIONS.includes(action) && { precondition: false }),
    // A direction is no text to type.
    ...(scenarioActions[step.action].value === 'direction' && { value: '' }),
    ...(value === 'direction' && { value: 'down' }),
  };
}
