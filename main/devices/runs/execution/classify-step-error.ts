import type { StepErrorCode } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import { isTimeLimit } from '../../../core/cancellation/cancellation.ts';

const codesByMessage = new Map<string, StepErrorCode>([
  ['Unresolved secret reference', 'PRECONDITION_FAILED'],
  ['COMMAND_TIMEOUT', 'COMMAND_TIMEOUT'],
]);

/** `signal` is the step's own: it also fires when the step's time is up. */
export function classifyStepError(error: unknown, signal: AbortSignal): StepErrorCode {
  if (signal.aborted) return isTimeLimit(signal.reason) ? 'COMMAND_TIMEOUT' : 'EXECUTION_CANCELLED';
  if (isTimeLimit(error)) return 'COMMAND_TIMEOUT';
  return codesByMessage.get(messageOf(error)) ?? 'UNKNOWN_ERROR';
}

export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
