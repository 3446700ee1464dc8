import type { ResolveHost } from '../network/destination-guard.ts';
import type { WebExecutionHandle, WebExecutionRequest } from './web-execution.ts';
import { WebExecutionRun } from './web-execution-run.ts';

/** Carries out one claimed script in a browser that the run owns. */
export function runWebExecution(request: WebExecutionRequest, resolve?: ResolveHost): WebExecutionHandle {
  const run = new WebExecutionRun(request, resolve);
  return {
    finished: run.run(),
    cancel: () => run.cancel(),
    observe: () => run.observe(),
    screenshot: () => run.screenshot(),
  };
}
