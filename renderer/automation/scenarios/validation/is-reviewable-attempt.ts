import {
  isEnded,
  type RecordedAttempt,
  type RecordedRun,
} from '../../../core/data/scenario-authoring/scenario-run-history.ts';

/** Only a complete validation run with a verdict and a confirmed clean-up shows whether a scenario works. */
export const isReviewableAttempt = (run: RecordedRun, attempt: RecordedAttempt): boolean =>
  !run.trialStepId &&
  run.purpose === 'VALIDATION' &&
  isEnded(run) &&
  run.definitionMatches &&
  attempt.status === 'COMPLETED' &&
  attempt.sessionCleanupConfirmed &&
  (attempt.verdict === 'PASSED' || attempt.verdict === 'FAILED');
