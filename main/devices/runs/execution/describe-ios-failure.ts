import {
  IosSessionStartError,
  iosSessionFailureCodeOf,
} from '../../../../shared/contracts/devices/ios-session-start-error.ts';
import type { ExecutionResult } from '../../../../shared/contracts/mobile-runs/execution-result.ts';
import { isTimeLimit } from '../../../core/cancellation/cancellation.ts';
import { AppObstacleError } from '../../webdriver/app-obstacle-error.ts';
import { describeStartFailure } from './start-session.ts';

/** Pages explain every reason why an iOS session does not begin, so only its code is told. */
export function describeIosFailure(
  error: unknown,
  isCancelled: boolean,
): Pick<ExecutionResult, 'errorMessage' | 'sessionStartFailureCode'> {
  if (isCancelled) return { errorMessage: 'EXECUTION_CANCELLED' };
  if (error instanceof AppObstacleError) return { errorMessage: describeStartFailure(error.message) };
  const code =
    iosSessionFailureCodeOf(error) ??
    (isTimeLimit(error) ? 'IOS_SESSION_START_TIMEOUT' : 'IOS_SESSION_FAILURE_UNKNOWN');
  return { errorMessage: new IosSessionStartError(code).message, sessionStartFailureCode: code };
}
