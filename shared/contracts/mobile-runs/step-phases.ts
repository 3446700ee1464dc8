/*
 * Checks that a scenario's preconditions come first, use assertion actions alone and are followed
 * by a main step. It returns issues with step indexes instead of throwing, so a caller can report
 * all of them at once.
 */
import { z } from 'zod';
import { ASSERTION_ACTIONS, type ScenarioAction } from './scenario-actions.ts';

export const StepPhase = z.enum(['PRECONDITION', 'MAIN']);
export type StepPhase = z.infer<typeof StepPhase>;

/** Preconditions look, but touch nothing. */
export const PRECONDITION_ACTIONS = ASSERTION_ACTIONS;

export type StepPhaseIssue = {
  index: number;
  issue: 'PRECONDITION_NOT_LEADING' | 'PRECONDITION_ACTION_NOT_ALLOWED' | 'PRECONDITION_WITHOUT_MAIN';
};

/** Finds every violation of the order: first the preconditions, then at least one main step. */
export function checkStepPhases(
  steps: readonly { phase?: StepPhase | undefined; action: ScenarioAction }[],
): StepPhaseIssue[] {
  const found: StepPhaseIssue[] = [];
  let hasMain = false;
  for (const [index, { phase, action }] of steps.entries()) {
    // A step without a phase counts as a main step.
    if (phase !== 'PRECONDITION') {
      hasMain = true;
      continue;
    }
    // No `else` here: a late `tap` precondition gets both issues.
    if (hasMain) found.push({ index, issue: 'PRECONDITION_NOT_LEADING' });
    if (!PRECONDITION_ACTIONS.includes(action)) {
      found.push({ index, issue: 'PRECONDITION_ACTION_NOT_ALLOWED' });
    }
  }
  // Blames the last step; an empty list yields no issue.
  if (steps.length > 0 && !hasMain)
    found.push({ index: steps.length - 1, issue: 'PRECONDITION_WITHOUT_MAIN' });
  return found;
}
