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
}: Omit<StepWork, 'signal' | 'note'> & { signal: AbortSignal | undefined }): Promise<
  StepOutcome & Pick<StepEvent, 'durationMs'>
> {
  const { action, timeoutMs: limitMs = defaultLimitMs } = work.step;
  const limited = joinSignals(signal, timeLimit(limitMs));
  const start = performance.now();
  let unmet: StepOutcome | undefined;
  const note = (seen: StepOutcome | undefined) => {
    unmet = seen;
  };
  let outcome: StepOutcome;
  try {
    outcome = await raceAbort(limited, () => stepActions[action]({ ...work, signal: limited, note }));
  } catch (error) {
    // What a check has seen last says more than that the time was up.
    const isTimeUp = limited.aborted && !signal?.aborted;
    outcome = (isTimeUp && unmet) || describeFailure(error, limited);
  }
  return { ...outcome, durationMs: Math.round(performance.now() - start) };
}

function describeFailure(error: unknown, signal: AbortSignal): StepOutcome {
  const errorCode = classifyStepError(error, signal);
  const verdict = errorCode === 'PRECONDITION_FAILED' ? 'BLOCKED' : 'ERROR';
  return { verdict, errorCode, errorMessage: messageOf(error) };
}
