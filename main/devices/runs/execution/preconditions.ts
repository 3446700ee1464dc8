import type { ScenarioStep } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { StepOutcome } from './step-actions.ts';

/** A precondition that does not hold says nothing about the app: the run is blocked, not failed. */
export function toPreconditionBlocked<Outcome extends StepOutcome>(outcome: Outcome): Outcome {
  const { errorMessage = '' } = outcome;
  return {
    ...outcome,
    verdict: 'BLOCKED',
    errorCode: 'PRECONDITION_FAILED',
    errorMessage: `시작 조건이 충족되지 않았습니다. ${errorMessage}`.trim(),
  };
}

/** What is told of a step that was not begun because of an earlier one. */
export function notReached(stoppedBy: ScenarioStep): StepOutcome {
  if (stoppedBy.phase !== 'PRECONDITION') {
    return { verdict: 'BLOCKED', errorMessage: '선행 단계 실패로 인해 실행되지 않았습니다.' };
  }
  return {
    verdict: 'BLOCKED',
    errorCode: 'PRECONDITION_FAILED',
    errorMessage: '시작 조건이 충족되지 않아 실행되지 않았습니다.',
  };
}
