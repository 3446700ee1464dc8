import type { ScenarioStep } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';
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

/** Why a step was not begun after the one that stopped the run. */
export function notReached(stoppedBy: ScenarioStep): Pick<StepEvent, 'errorCode' | 'errorMessage'> {
  if (stoppedBy.phase !== 'PRECONDITION') {
    return { errorMessage: '선행 단계 실패로 인해 실행되지 않았습니다.' };
  }
  return {
    errorCode: 'PRECONDITION_FAILED',
    errorMessage: '시작 조건이 충족되지 않아 실행되지 않았습니다.',
  };
}
