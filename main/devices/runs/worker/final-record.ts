/*
 * Turns the outcome of an attempt into the outbox record that closes it, both for finished runs
 * and for ones that were cut off. The caller passes the sequence that follows the last step event:
 * after three events, `runJob` passes 3.
 */
import type { ExecutionResult } from '../../../../shared/contracts/mobile-runs/execution-result.ts';
import { endOfAttempt } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import type { LocalAttempt } from '../outbox/attempts.ts';
import type { NewOutboxRecord } from '../outbox/sqlite-result-outbox.ts';

type Ending = Pick<
  ExecutionResult,
  | 'overallVerdict'
  | 'totalDurationMs'
  | 'errorMessage'
  | 'sessionStartFailureCode'
  | 'sessionCleanupConfirmed'
>;

/** The record that ends an attempt, behind the events of its steps. */
export function finalRecord(attempt: LocalAttempt, sequence: number, ending: Ending): NewOutboxRecord {
  const { attemptId, fencingToken, projectId } = attempt;
  const { overallVerdict, errorMessage, sessionStartFailureCode: errorCode } = ending;
  // Derived from the attempt alone, so a second ending for the same attempt would carry the same
  // id.
  const id = `evt_final_${attemptId}`;
  // The event's verdict is narrowed, with all but PASSED and FAILED becoming BLOCKED, while
  // `finalVerdict` keeps the original. A cleanup that is not confirmed as true counts as false.
  return {
    id,
    attemptId,
    sequence,
    event: {
      eventId: id,
      attemptId,
      stepId: 'step_completion',
      sequence,
      action: endOfAttempt,
      ...(errorCode && { errorCode }),
      verdict: overallVerdict === 'PASSED' || overallVerdict === 'FAILED' ? overallVerdict : 'BLOCKED',
      ...(errorMessage && { errorMessage }),
      durationMs: ending.totalDurationMs,
      timestamp: Date.now(),
    },
    fencingToken,
    projectId,
    isFinal: true,
    sessionCleanupConfirmed: ending.sessionCleanupConfirmed === true,
    finalVerdict: overallVerdict,
    ...(errorMessage && { errorMessage }),
  };
}
