import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { ResolveHost } from '../network/destination-guard.ts';
import type { WebExecutionHandle, WebExecutionRequest } from './web-execution.ts';

/** Carries out one claimed script in a browser that the run owns. */
export function runWebExecution(_request: WebExecutionRequest, _resolve?: ResolveHost): WebExecutionHandle {
  const notReady = async () => {
    throw new LocalWebBoundaryError('RUN_NOT_READY');
  };
  return {
    finished: Promise.resolve({
      status: 'ERROR',
      verdict: 'NOT_EVALUATED',
      errorCode: 'BROWSER_UNAVAILABLE',
      cleanupConfirmed: true,
      browserVersion: null,
      steps: [],
      evidence: [],
    }),
    cancel: () => {},
    observe: notReady,
    screenshot: notReady,
  };
}
