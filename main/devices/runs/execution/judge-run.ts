import type { ExecutionResult } from '../../../../shared/contracts/mobile-runs/execution-result.ts';
import type { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';

export type RunVerdict = Pick<ExecutionResult, 'status' | 'overallVerdict'>;

export const cancelledRun: RunVerdict = { status: 'CANCELLED', overallVerdict: 'NOT_EVALUATED' };
export const blockedRun: RunVerdict = { status: 'ERROR', overallVerdict: 'BLOCKED' };

/** The verdict of a run that went to its end and left the device free. */
export function judgeRun(events: readonly StepEvent[]): RunVerdict {
  const verdicts = new Set(events.map(({ verdict }) => verdict));
  if (verdicts.has('FAILED')) return { status: 'COMPLETED', overallVerdict: 'FAILED' };
  if (verdicts.has('BLOCKED') || verdicts.has('ERROR')) return blockedRun;
  return { status: 'COMPLETED', overallVerdict: 'PASSED' };
}
