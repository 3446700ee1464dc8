import { z } from 'zod';
import {
  type LocalWebBoundaryCode,
  LocalWebBoundaryError,
} from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { WebContractError } from '../snapshot/web-contract-error.ts';
import type { ActionProgress } from './action-progress.ts';

/** How the driver says that an element is not made for what a step does with it. */
const refusal = /^(locator|elementHandle)\.\w+: Error: /;

/**
 * The code is all that is told of a failure. The browser driver's messages hold what was typed and where, so no
 * failure of it is handed on, not even as a cause.
 */
export function webFailureCode(error: unknown, progress: ActionProgress): LocalWebBoundaryCode {
  if (error instanceof z.ZodError || error instanceof WebContractError) return 'INPUT_INVALID';
  if (error instanceof LocalWebBoundaryError) {
    const hasTyped = error.code === 'CREDENTIAL_FILL_FAILED' && progress.hasStarted;
    return hasTyped ? 'ACTION_OUTCOME_UNKNOWN' : error.code;
  }
  if (error instanceof Error && error.name === 'TimeoutError') {
    return progress.isOutcomeUnknown ? 'ACTION_OUTCOME_UNKNOWN' : 'ACTION_TIMEOUT';
  }
  if (error instanceof Error && refusal.test(error.message)) return 'TARGET_UNAVAILABLE';
  return 'NETWORK_UNAVAILABLE';
}
