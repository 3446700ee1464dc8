import {
  mobileScenarioEditorSchema,
  type ScenarioDraft,
} from '../../../../core/data/scenarios/scenario-draft.ts';

export type DraftFault = {
  field: string;
  /** Missing where the fault isn't a step's. */
  stepId?: string;
};

/** What keeps a draft from being saved, in the order of the form. */
export function findDraftFaults(
  draft: ScenarioDraft,
  /** The steps of the test case, if they are known. */
  tcStepIds: ReadonlySet<string> | undefined,
): DraftFault[] {
  const { issues = [] } = mobileScenarioEditorSchema.safeParse(draft).error ?? {};
  const faults = issues.map(({ path: [field, index, stepField] }) => ({
    field: String(stepField ?? field),
    index: typeof index === 'number' ? index : -1,
  }));
  const lost = findLostSteps(draft, tcStepIds).map((fault) => ({
    ...fault,
    index: draft.steps.findIndex(({ id }) => id === fault.stepId),
  }));
  return [...faults, ...lost]
    .toSorted((a, b) => a.index - b.index)
    .map(({ field, index }) => ({ field, stepId: draft.steps[index]?.id }));
}

/** Steps that carry out what somebody has removed from the test case since. A version with one can never run. */
export const findLostSteps = (
  { steps }: Pick<ScenarioDraft, 'steps'>,
  tcStepIds: ReadonlySet<string> | undefined,
): DraftFault[] =>
  steps
    .filter(({ tcStepId }) => tcStepId && tcStepIds && !tcStepIds.has(tcStepId))
    .map(({ id }) => ({ field: 'tcStepId', stepId: id }));
