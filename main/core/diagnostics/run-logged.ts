import { randomUUID } from 'node:crypto';
import type { DiscoveryDiagnostic } from '../../../shared/contracts/discovery/discovery-diagnostic.ts';
import { causeOf, requestLogContext } from './request-log.ts';

/** Runs a step of a logged operation as an operation of its own; outside of one it just runs it. */
export async function runLogged<Result>(
  operation: DiscoveryDiagnostic['operation'],
  work: () => Result | Promise<Result>,
): Promise<Result> {
  const context = requestLogContext.getStore();
  return context ? context.log.run(operation, work) : work();
}

/** Logs a failure outside of any request; `endpoint` names the stage. */
export function recordLocalError(endpoint: string, error: unknown): void {
  const context = requestLogContext.getStore();
  context?.log.record({
    requestId: randomUUID(),
    parentRequestId: context.operationId,
    kind: 'ERROR',
    operation: 'EXPLORE',
    method: 'LOCAL',
    endpoint,
    ...causeOf(error),
  });
}
