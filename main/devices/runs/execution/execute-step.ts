import type { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import { joinSignals, timeLimit } from '../../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../../core/cancellation/race-abort.ts';
import { classifyStepError, messageOf } from './classify-step-error.ts';
import { type StepOutcome, type StepWork, stepActions } from './step-actions.ts';

const defaultLimitMs = 10_000;

/** Carries out one step within its time. What it tells is not masked yet. */
export async function executeStep({
  signal,
  ...work
}: Omit<StepWork, 'signal' | 'limitMs'> & { signal: AbortSignal | undefined }): Promise<
  StepOutcome & Pick<StepEvent, 'durationMs'>
> {
  const { action, timeoutMs: limitMs = defaultLimitMs } = work.step;
  const limited = joinSignals(signal, timeLimit(limitMs));
  const start = performance.now();
  let outcome: StepOutcome;
  try {
    outcome = await raceAbort(limited, () => stepActions[action]({ ...work, limitMs, signal: limited }));
  } catch (error) {
    outcome = describeFailure(error, limited);
  }
  return { ...outcome, durationMs: Math.round(performance.now() - start) };
}

function describeFailure(error: unknown, signal: AbortSignal): StepOutcome {
  const errorCode = classifyStepError(error, signal);
  const isBlocked = errorCode === 'PRECONDITION_FAILED' || errorCode === 'MULTIPLE_ELEMENTS_MATCHED';
  return { verdict: isBlocked ? 'BLOCKED' : 'ERROR', errorCode, errorMessage: messageOf(error) };
}
