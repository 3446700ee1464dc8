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
  for (const [index, { tcStepId }] of draft.steps.entries()) {
    // The test case has lost this step since.
    if (tcStepId && tcStepIds && !tcStepIds.has(tcStepId)) faults.push({ field: 'tcStepId', index });
  }
  return faults
    .toSorted((a, b) => a.index - b.index)
    .map(({ field, index }) => ({ field, stepId: draft.steps[index]?.id }));
}
