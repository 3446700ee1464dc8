import type { DiscoveryDiagnostic } from './discovery-diagnostic.ts';

/** The event that tells why the last operation failed: the call that made it fail, else its own failure. */
export function pickDiagnosticEvent(
  events: readonly DiscoveryDiagnostic[] = [],
): DiscoveryDiagnostic | undefined {
  // Failures that an operation got over do not explain a later one.
  const completed = new Set(
    events.filter(({ method, kind }) => method === 'LOCAL' && kind === 'RESPONSE').map((e) => e.requestId),
  );
  const relevant = events.filter(
    ({ requestId, parentRequestId }) =>
      !completed.has(requestId) && !(parentRequestId && completed.has(parentRequestId)),
  );
  const failure = relevant.findLast(({ kind }) => kind === 'ERROR');
  if (failure?.method !== 'LOCAL') return failure;

  const lastAnswer = relevant.findLast(
    ({ kind, parentRequestId }) => kind !== 'REQUEST' && parentRequestId === failure.requestId,
  );
  return lastAnswer?.kind === 'ERROR' ? lastAnswer : failure;
}
