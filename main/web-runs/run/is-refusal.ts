import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { RejectedRequestError } from '../service-client/rejected-request-error.ts';

const refusals = [401, 403, 404];

/** Whether the service took a run's right away. A request that was lost on its way says nothing about rights. */
export function isRefusal(reason: unknown): boolean {
  if (reason instanceof RejectedRequestError) return refusals.includes(reason.status);
  if (!(reason instanceof LocalWebBoundaryError) || reason.code !== 'ACCESS_REVOKED') return false;
  return reason.cause === undefined || isRefusal(reason.cause);
}
