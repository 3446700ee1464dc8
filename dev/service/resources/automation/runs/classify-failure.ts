import type { FailureClassification } from '../../../../../shared/contracts/mobile-runs/failure-analysis.ts';
import type { StepErrorCode } from '../../../../../shared/contracts/mobile-runs/step-event.ts';
import type { RunAttempt, StoredStepEvent } from '../../../records/mobile-runs.ts';

/** Every other code names something that should have been prepared. */
const classifications: Partial<Record<StepErrorCode, FailureClassification>> = {
  ELEMENT_NOT_FOUND: 'TARGET_NOT_FOUND',
  MULTIPLE_ELEMENTS_MATCHED: 'TARGET_AMBIGUOUS',
  DEVICE_UNAUTHORIZED: 'DEVICE',
  DEVICE_DISCONNECTED: 'DEVICE',
  COMMAND_TIMEOUT: 'TIMEOUT',
  IOS_SESSION_START_TIMEOUT: 'TIMEOUT',
  APP_CRASHED: 'APP_CRASH',
  EXECUTION_CANCELLED: 'CANCELLED',
  UNKNOWN_ERROR: 'UNKNOWN',
  IOS_SESSION_FAILURE_UNKNOWN: 'UNKNOWN',
};

/** Judges an attempt by its first event that failed. */
export function classifyFailure(
  { status }: RunAttempt,
  { action, errorCode }: StoredStepEvent,
): FailureClassification {
  if (!errorCode) return status === 'CANCELLED' ? 'CANCELLED' : 'UNKNOWN';
  // Only an assertion can miss what was expected.
  if (errorCode === 'ASSERTION_FAILED')
    return action.startsWith('assert') ? 'EXPECTATION_MISMATCH' : 'INCONSISTENT_EVIDENCE';
  return classifications[errorCode] ?? 'PRECONDITION';
}
