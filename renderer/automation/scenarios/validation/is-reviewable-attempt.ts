import {
  isEnded,
  type RecordedAttempt,
  type RecordedRun,
} from '../../../core/data/scenario-authoring/scenario-run-history.ts';

/** Only a whole run, made to try the scenario and left in good order, says what the scenario is worth. */
export const isReviewableAttempt = (run: RecordedRun, attempt: RecordedAttempt): boolean =>
  !run.trialStepId &&
  run.purpose === 'VALIDATION' &&
  isEnded(run) &&
  run.definitionMatches &&
  attempt.status === 'COMPLETED' &&
  attempt.sessionCleanupConfirmed &&
  (attempt.verdict === 'PASSED' || attempt.verdict === 'FAILED');
