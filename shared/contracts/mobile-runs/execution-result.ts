import type { IosSessionFailureCode } from '../devices/ios-session-failure.ts';
import type { StepEvent } from './step-event.ts';

export type ExecutionStatus =
  'QUEUED' | 'PREPARING' | 'RUNNING' | 'COMPLETED' | 'ERROR' | 'TIMED_OUT' | 'CANCEL_REQUESTED' | 'CANCELLED';

export type OverallVerdict = 'PASSED' | 'FAILED' | 'BLOCKED' | 'NOT_EVALUATED';

/** What came of a whole mobile run. */
export type ExecutionResult = {
  /** Why no iOS automation session could start. */
  sessionStartFailureCode?: IosSessionFailureCode;
  runId: string;
  attemptId: string;
  status: ExecutionStatus;
  overallVerdict: OverallVerdict;
  totalSteps: number;
  passedSteps: number;
  failedSteps: number;
  blockedSteps: number;
  events: StepEvent[];
  /** Milliseconds since the epoch, as `completedAt`. */
  startedAt: number;
  completedAt: number;
  totalDurationMs: number;
  errorMessage?: string;
  /** Whether the device is known to be free again. */
  sessionCleanupConfirmed?: boolean;
};
